import type { Day, Instant } from '../../base/days.ts'

/** A time zone that the rider came to. */
export interface ZoneStay {
  readonly zone: string
  readonly from: Instant
}

const longestMemory = 40

/** The rider is in a zone now: the stays until now, and this one if it is new. */
export function staysUntilNow(
  stays: readonly ZoneStay[],
  {
    zone,
    now,
    before,
  }: { readonly zone: string; readonly now: Instant; readonly before?: string | undefined },
): readonly ZoneStay[] {
  const known = stays.length > 0 || !before || !isZone(before) ? stays : [{ zone: before, from: beginning }]
  if (known.at(-1)?.zone === zone) return known
  return [...known, { zone, from: known.length > 0 ? now : beginning }].slice(-longestMemory)
}

/** A name may come from another computer, which knows newer ones. */
function isZone(name: string): boolean {
  try {
    return dayInZone(name) !== undefined
  } catch {
    return false
  }
}

const beginning = '1970-01-01T00:00:00.000Z'

/** Gives the calendar day that a moment had where the rider was, so that a journey moves no ride to another day. */
export function dayWhereRiderWas(stays: readonly ZoneStay[]): (moment: Instant) => Day {
  const days = stays.map(({ zone, from }) => ({ from, dayOf: dayInZone(zone) }))
  return (moment) => (days.findLast(({ from }) => from <= moment) ?? days[0])!.dayOf(moment)
}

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
