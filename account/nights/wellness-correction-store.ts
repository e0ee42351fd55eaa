import type { Day } from '#core/base/days.ts'
import type { WellnessCorrection } from '#core/contract/records/goal-records.ts'
import type { IntegrationProvider } from '#core/contract/records/integration-records.ts'
import { plain, recordTable } from '../database/record-table.ts'
import type { SqlAccess } from '../database/sql-access.ts'

/** The rider's word that a tracker's night is wrong. */
export interface WellnessCorrectionStore {
  /** The newest night first. */
  list(): Promise<readonly WellnessCorrection[]>
  /** The oldest first. */
  forNight(provider: IntegrationProvider, day: Day): Promise<readonly WellnessCorrection[]>
  put(correction: WellnessCorrection): Promise<void>
  removeNight(provider: IntegrationProvider, day: Day): Promise<void>
}

const corrections = recordTable<WellnessCorrection>('wellness_correction', {
  id: plain,
  provider: plain,
  day: plain,
  reason: plain,
  note: plain,
  createdAt: plain,
  updatedAt: plain,
})

export const readWellnessCorrection = corrections.get
export const putWellnessCorrection = corrections.put

export function createWellnessCorrectionStore(db: SqlAccess): WellnessCorrectionStore {
  return {
    list: () => corrections.select(db, 'ORDER BY day DESC, provider, id'),
    forNight: (provider, day) =>
      corrections.select(db, 'WHERE provider = ? AND day = ? ORDER BY created_at, id', [provider, day]),
    put: (correction) => putWellnessCorrection(db, correction),
    removeNight: (provider, day) =>
      db.execute('DELETE FROM wellness_correction WHERE provider = ? AND day = ?', [provider, day]),
  }
}
