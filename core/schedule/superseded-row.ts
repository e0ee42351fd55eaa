import type { Day } from '../base/days.ts'
import type { ScheduledWorkout } from '../contract/records/calendar-records.ts'

/** Whether the rider rode something else on the day of a planned ride. */
export function isSupersededByRide(
  row: Pick<ScheduledWorkout, 'status' | 'activity' | 'date'>,
  today: Day,
  ridesOfDay: number,
): boolean {
  return row.status === 'planned' && row.activity === 'cycling' && row.date < today && ridesOfDay > 0
}
