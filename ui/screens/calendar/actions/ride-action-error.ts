import type { CalendarDesk } from './use-calendar-desk.ts'

const slots = ['status', 'moveWorkout'] as const

/** Why the last action on a planned ride failed, for the dialog that stands over the calendar's notices. */
export function rideActionError({ operations }: Pick<CalendarDesk, 'operations'>): string | undefined {
  return slots.map((slot) => operations.errorOf(slot)).find((error) => error !== undefined)
}

/** What went wrong with one ride says nothing about the next. */
export function dismissRideActionError({ operations }: Pick<CalendarDesk, 'operations'>): void {
  for (const slot of slots) operations.dismiss(slot)
}
