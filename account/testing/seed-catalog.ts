import type { CatalogChange } from '#core/contract/records/sync-records.ts'
import { migrate } from '../database/migrate.ts'
import { openAccountDatabase } from '../database/open-database.ts'
import { readSeedFolder } from '../library/bundled-catalog.ts'
import { createPlanStore } from '../library/plan-store.ts'
import { seedLibrary } from '../library/seed-library.ts'
import { createWorkoutStore } from '../library/workout-store.ts'

/** The library that comes with the application, as a server gives it to all riders. */
export async function readSeedCatalog(seedsDir: string): Promise<readonly CatalogChange[]> {
  const seeds = await readSeedFolder(seedsDir)
  if (!seeds) throw new Error(`There is no library in ${seedsDir}.`)
  const db = openAccountDatabase(':memory:')
  await migrate(db)
  await seedLibrary(db, seeds, () => {})
  const changes: CatalogChange[] = []
  const plans = createPlanStore({ db })
  const { categories, plans: listed } = await plans.list()
  for (const row of categories) {
    changes.push({ entity: 'plan_category', op: 'upsert', id: row.id, updatedAt: row.updatedAt, row })
  }
  const workouts = createWorkoutStore({ db })
  for (const { id } of await db.query('SELECT id FROM workout')) {
    const row = await workouts.get(String(id))
    if (row) changes.push({ entity: 'workout', op: 'upsert', id: row.id, updatedAt: row.updatedAt, row })
  }
  for (const { id } of listed) {
    const row = await plans.get(id)
    if (row) changes.push({ entity: 'plan', op: 'upsert', id, updatedAt: row.updatedAt, row })
  }
  await db.close()
  return changes
}
