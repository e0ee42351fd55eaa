import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { onTestFinished } from 'vitest'
import { migrate } from '../database/migrate.ts'
import { type AccountDatabase, openAccountDatabase } from '../database/open-database.ts'

/** A folder that goes when the test ends. */
export function testFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'ormelo-'))
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }))
  return folder
}

/** An account's database of the present schema in a file of its own. */
export async function openTestDatabase(): Promise<AccountDatabase> {
  const db = openAccountDatabase(join(testFolder(), 'usr_1.db'))
  onTestFinished(() => db.close())
  await migrate(db)
  return db
}
