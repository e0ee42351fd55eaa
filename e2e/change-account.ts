import { open, readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { type AccountDatabase, openAccountDatabase } from '#account/database/open-database.ts'

/** The file of the account that the application keeps in a folder. */
export async function accountFile(userData: string): Promise<string> {
  const servers = join(userData, 'servers')
  const database = (await readdir(servers, { recursive: true })).find((name) => name.endsWith('.db'))
  if (!database) throw new Error('The application kept no account.')
  return join(servers, database)
}

/** While the application is closed. */
export async function changeAccount(
  userData: string,
  work: (db: AccountDatabase) => Promise<unknown>,
): Promise<void> {
  const path = await accountFile(userData)
  const db = openAccountDatabase(path)
  await work(db)
  await db.close()
  // what is not on the disk yet would hold up the application when it writes next
  const file = await open(path, 'r+')
  await file.sync()
  await file.close()
}
