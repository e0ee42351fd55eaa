import { type Instant, instantOf } from '#core/base/days.ts'
import type { Migration } from './migrations/migration.ts'
import { migrations as allMigrations } from './migrations/migrations.ts'
import type { SqlAccess } from './sql-access.ts'

interface RenamedMigration {
  readonly name: string
  /** The number under which databases once recorded it. */
  readonly was: number
}

/** A later version of the application has changed the database in ways that this one doesn't know. */
export class NewerDatabaseError extends Error {}

const renamedMigrations: readonly RenamedMigration[] = [{ name: 'week', was: 11 }]

interface MigrateOptions {
  readonly migrations?: readonly Migration[]
  readonly renamed?: readonly RenamedMigration[]
  readonly now?: () => Instant
}

/** Brings a database to the present schema, one transaction for each step, or fails and leaves the step undone. */
export async function migrate(
  db: SqlAccess,
  {
    migrations = allMigrations,
    renamed = renamedMigrations,
    now = () => instantOf(Date.now()),
  }: MigrateOptions = {},
): Promise<void> {
  checkMigrationVersions(migrations)
  await db.execute(
    'CREATE TABLE IF NOT EXISTS schema_version (version INTEGER PRIMARY KEY, name TEXT NOT NULL, applied_at TEXT NOT NULL)',
  )
  await repairRenamedMigrations(db, migrations, renamed, now)
  const recorded = await highestVersion(db)
  if (recorded > migrations.length) {
    throw new NewerDatabaseError(
      `Database schema version ${recorded} is newer than this app understands (${migrations.length}). Update the app.`,
    )
  }
  for (const migration of migrations.slice(recorded)) {
    await db.transaction(async (handle) => {
      await handle.execute(migration.sql)
      await recordMigration(handle, migration, now())
    })
  }
}

function checkMigrationVersions(migrations: readonly Migration[]): void {
  for (const [index, { version }] of migrations.entries()) {
    if (version !== index + 1) {
      throw new Error(`Migration versions must be 1..n with no gaps; got ${version} at index ${index}`)
    }
  }
}

/** Puts a database right that recorded a migration under the number it had before others went in front of it. */
async function repairRenamedMigrations(
  db: SqlAccess,
  migrations: readonly Migration[],
  renamed: readonly RenamedMigration[],
  now: () => Instant,
): Promise<void> {
  for (const { name, was } of renamed) {
    const version = migrations.find((migration) => migration.name === name)?.version
    if (version === undefined || version <= was) continue
    const [row] = await db.query('SELECT name FROM schema_version WHERE version = ?', [was])
    if (row?.name !== name) continue
    if ((await highestVersion(db)) !== was) {
      throw new Error(
        `Database recorded migration '${name}' as ${was}, now ${version}, with later ones after it; it cannot be put right here.`,
      )
    }
    await db.transaction(async (handle) => {
      // the renumbered migration itself ran when it was recorded under its old number
      for (const missed of migrations.slice(was - 1, version - 1)) await handle.execute(missed.sql)
      for (const migration of migrations.slice(was - 1, version)) {
        await recordMigration(handle, migration, now())
      }
    })
  }
}

async function highestVersion(db: SqlAccess): Promise<number> {
  const [row] = await db.query('SELECT MAX(version) AS version FROM schema_version')
  return Number(row?.version ?? 0)
}

async function recordMigration(db: SqlAccess, { version, name }: Migration, at: Instant): Promise<void> {
  await db.execute(
    `INSERT INTO schema_version (version, name, applied_at) VALUES (?, ?, ?)
     ON CONFLICT (version) DO UPDATE SET name = excluded.name, applied_at = excluded.applied_at`,
    [version, name, at],
  )
}
