import type { Day } from '../../base/days.ts'
import type { EntityId } from '../../base/ids.ts'
import type { ScheduledWorkout } from '../../contract/records/calendar-records.ts'
import type { CalibrationVerdict } from './power-calibration.ts'

/** What the decision about an occasion needs to know. */
export interface OccasionContext extends OccasionCircumstances {
  readonly today: Day
  readonly rows: ReadonlyMap<EntityId, ScheduledWorkout>
}

export interface OccasionCircumstances {
  readonly calibration?: CalibrationVerdict | undefined
  /** The rider would rather answer than calibrate. */
  readonly calibrationPutOff?: boolean
  readonly eventDate?: Day | undefined
  /** The rows whose workout the rider chose. */
  readonly chosen?: ReadonlySet<unknown>
  /** The row that is being ridden now. */
  readonly inProgress?: EntityId | undefined
}

export function occasionContext(
  rows: readonly ScheduledWorkout[],
  today: Day,
  options: OccasionCircumstances = {},
): OccasionContext {
  return { ...options, today, rows: new Map(rows.map((row) => [row.id, row])) }
}
