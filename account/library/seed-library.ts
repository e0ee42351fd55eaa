import { type Instant, instantOf } from '#core/base/days.ts'
import type { SqlAccess } from '../database/sql-access.ts'
import { getSyncState, setSyncState, syncStateKeys } from '../sync/sync-state.ts'
import type { BundledCatalog } from './bundled-catalog.ts'
import type { ImportReport } from './import-report.ts'
import { importPlanCatalog, importPlans } from './plan-import.ts'
import { createPlanStore } from './plan-store.ts'
import { importZwoWorkouts } from './workout-import.ts'

/** How far the library has come, whether from the server or from the application itself. */
export type CatalogProgress =
  | { readonly state: 'importing'; readonly done: number; readonly total: number }
  | { readonly state: 'ready'; readonly applied: number; readonly finishedAt: Instant }
  | { readonly state: 'failed'; readonly message: string; readonly finishedAt: Instant }

const workoutsAtOnce = 40

/**
 * Fills the library of an account without a server, and tells how many workouts and plans came in. One that was cut
 * short goes on: what is there already counts as unchanged. What a later version changed comes in without a word.
 */
export async function seedLibrary(
  db: SqlAccess,
  seeds: BundledCatalog,
  onProgress: (progress: CatalogProgress) => void,
  now: () => Instant = () => instantOf(Date.now()),
): Promise<number> {
  const { workouts, plans, planCatalog, stamp = 'done' } = seeds
  const state = await getSyncState(db, syncStateKeys.catalogSeed)
  if (state === stamp) return 0
  if (state === undefined) {
    const [known] = await db.query('SELECT id FROM workout WHERE owner_id IS NULL LIMIT 1')
    if (known) return 0
    await setSyncState(db, syncStateKeys.catalogSeed, 'started')
  }
  const isFirst = state === undefined || state === 'started'
  const tell = isFirst ? onProgress : () => {}
  const total = workouts.length + plans.length
  tell({ state: 'importing', done: 0, total })

  let applied = 0
  for (let start = 0; start < workouts.length; start += workoutsAtOnce) {
    const slice = workouts.slice(start, start + workoutsAtOnce)
    applied += appliedOf(await importZwoWorkouts(db, slice, { now }))
    tell({ state: 'importing', done: start + slice.length, total })
  }
  const planStore = createPlanStore({ db })
  if (planCatalog) await importPlanCatalog(planStore, planCatalog.text, { now })
  applied += appliedOf(await importPlans(planStore, plans, { now }))

  await setSyncState(db, syncStateKeys.catalogSeed, stamp)
  tell({ state: 'ready', applied, finishedAt: now() })
  return applied
}

function appliedOf({ added, updated, failures }: ImportReport): number {
  for (const { name, message } of failures) console.warn('[library] could not bring in', name, message)
  return added + updated
}
