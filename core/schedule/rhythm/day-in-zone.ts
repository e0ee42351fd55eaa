import type { Day, Instant } from '../../base/days.ts'

/** Gives the calendar day of a moment in a time zone. */
export function dayInZone(timeZone: string): (moment: Instant) => Day {
  // Swedes write their dates as we keep them, and taking a date apart takes much longer
  const format = new Intl.DateTimeFormat('sv-SE', {
    timeZone,
    calendar: 'gregory',
    numberingSystem: 'latn',
    year: 'numeric',
    month: '2-digit',
    day: '2-digit',
  })
  return (moment) => format.format(new Date(moment))
}
