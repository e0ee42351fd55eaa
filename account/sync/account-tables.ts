import type { SyncEntity } from '#core/contract/records/sync-records.ts'

/**
 * How a rider's rows come into an account that they sign in to:
 * - `copied`: at once, as far as the account lacks them, since they do no harm beside its own
 * - `withRide`, `withCheckpoint`: copied together with what they belong to
 * - `lent`: until a pull has shown whether the account has its own; then they are kept or taken back
 * - `library`: lent too, until the server's takes their place
 * - `never`: the server gives them, or they are made anew
 */
type Way = 'copied' | 'withRide' | 'withCheckpoint' | 'lent' | 'library' | 'never'

export interface AccountTable {
  readonly comes: Way
  /** The rider's own rows, where the table holds others too. Those others belong to this computer, or to all riders. */
  readonly own?: string
  /** Those that may be older than the first binding to an account, which is why nothing has queued them. */
  readonly queued?: string
}

const notOwn = { own: 'FALSE' }

/**
 * All tables of an account's database. What happens to a rider's data as a whole follows from it, in this order. Each
 * synced entity has the table of its name; the rider's settings alone stand among others.
 */
export const accountTables = {
  ride: { comes: 'copied', queued: 'samples_fetched = 1' },
  ride_rr: { comes: 'withRide' },
  ride_raw: { comes: 'withRide' },
  // the rides leave their traces in these two as they go; another account gives them other ids
  deleted_ride: { comes: 'never' },
  deleted_ride_source: { comes: 'copied' },
  ride_checkpoint: { comes: 'copied' },
  ride_checkpoint_samples: { comes: 'withCheckpoint' },
  workout: { comes: 'copied', own: 'owner_id IS NOT NULL', queued: 'owner_id IS NOT NULL' },

  plan_schedule: { comes: 'lent', queued: 'TRUE' },
  scheduled_workout: { comes: 'lent', queued: 'TRUE' },
  plan_change: { comes: 'lent' },
  goal: { comes: 'lent' },
  calendar_break: { comes: 'lent', queued: 'TRUE' },
  week_slot: { comes: 'lent' },
  rule_event: { comes: 'lent' },
  standing_yes: { comes: 'lent' },
  anchor: { comes: 'lent' },

  model_fit: { comes: 'never' },
  ride_export: { comes: 'never' },
  wellness_day: { comes: 'never' },
  wellness_correction: { comes: 'never' },
  behaviour_estimate: { comes: 'never' },
  sync_outbox: { comes: 'never' },

  // the rider's own settings are lent
  settings: { comes: 'copied', own: "key GLOB 'athlete.*'" },
  device: { comes: 'copied', ...notOwn },
  folder_file: { comes: 'copied', ...notOwn },
  folder_arrival: { comes: 'copied', ...notOwn },
  plan_category: { comes: 'library', ...notOwn },
  plan: { comes: 'library', ...notOwn },
  plan_week: { comes: 'library', ...notOwn },
  plan_item: { comes: 'library', ...notOwn },
  schema_version: { comes: 'never', ...notOwn },
  // at last: it keeps out of the outbox what happens to the others
  sync_state: { comes: 'never', own: "key NOT GLOB 'catalog.*'" },
} as const satisfies { readonly [Entity in Exclude<SyncEntity, 'athlete'>]: AccountTable } & {
  readonly [table: string]: AccountTable
}

type Tables = typeof accountTables
export type TableThat<Comes extends Way> = {
  [Table in keyof Tables]: Tables[Table]['comes'] extends Comes ? Table : never
}[keyof Tables]

export function tablesThat<Comes extends Way>(comes: Comes): readonly TableThat<Comes>[] {
  const tables = Object.entries(accountTables).filter(([, table]) => table.comes === comes)
  return tables.map(([name]) => name as TableThat<Comes>)
}
