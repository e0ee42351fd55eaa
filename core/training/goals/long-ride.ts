import type { EventHours } from '../../contract/records/goal-records.ts'

/** A day of the rider's usual week. */
export interface RideDay {
  /** Monday 0 to Sunday 6. */
  readonly weekday: number
  readonly minutes: number
}

const middleHours: Readonly<Record<EventHours, number>> = { under_3: 2, '3_5': 4, '5_7': 6, longer: 8 }

export function weeklyHours(rideDays: readonly RideDay[]): number {
  return rideDays.reduce((sum, day) => sum + day.minutes, 0) / 60
}

/** The longest ride should last a third of the event. */
export function longRideCheck(
  eventHours: EventHours,
  longestMinutes: number,
): { readonly short: boolean; readonly needMinutes: number; readonly middleHours: number } {
  const hours = middleHours[eventHours]
  const needMinutes = Math.round((hours * 60) / 3)
  return { short: longestMinutes < needMinutes, needMinutes, middleHours: hours }
}
