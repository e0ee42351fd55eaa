import { formatDayMonth, formatShortDate, shortWeekdayNames, splitDay } from '../base/day-words.ts'
import { addDays, type Day, weekdayOf } from '../base/days.ts'
import type { RideEffort } from '../contract/records/ride-views.ts'
import type { PowerZoneNumber } from '../training/zones.ts'
import { formatEffort } from './efforts.ts'
import { minusSign } from './numbers.ts'
import { zoneNumberAndName } from './zones.ts'

/** `Mon night, into Tue 13 Oct`, for the morning that it ended on. */
export function formatNightOf(morning: Day, today?: Day): string {
  return `${shortWeekdayNames[weekdayOf(addDays(morning, -1))]} night, into ${formatShortDate(morning, today)}`
}

/** `14 – 20 Oct`, or `28 Sep – 4 Oct`; with the years where they are not this one. */
export function formatNightsWindow(first: Day, last: Day, today: Day): string {
  const year = (day: Day) => (day.slice(0, 4) === today.slice(0, 4) ? '' : ` ${day.slice(2, 4)}`)
  if (first.slice(0, 7) === last.slice(0, 7))
    return `${splitDay(first)[2]} – ${formatDayMonth(last)}${year(last)}`
  const firstYear = first.slice(0, 4) === last.slice(0, 4) ? '' : year(first) || ` ${first.slice(2, 4)}`
  return `${formatDayMonth(first)}${firstYear} – ${formatDayMonth(last)}${year(last)}`
}

/** `7 h 05`, without a sign. */
export function formatHoursMinutes(seconds: number): string {
  const minutes = Math.round(Math.abs(seconds) / 60)
  return `${Math.floor(minutes / 60)} h ${String(minutes % 60).padStart(2, '0')}`
}

/** `+1 h 20` */
export function formatSignedHours(seconds: number): string {
  return `${signOf(seconds)}${formatHoursMinutes(seconds)}`
}

export function formatWholeMinutes(seconds: number): string {
  return `${Math.round(seconds / 60)} min`
}

/** `+1.5 ms`, with the unit as given. */
export function formatSignedValue(value: number, decimals: number, unit: string): string {
  return `${signOf(value)}${Math.abs(value).toFixed(decimals)}${unit}`
}

export function formatZoneLabel(zone: PowerZoneNumber | undefined): string {
  return zone ? zoneNumberAndName(zone) : 'No power'
}

/** `Z2 Endurance`, `Load 62` and `Effort 0.80`: without power, a ride may have neither load nor effort. */
export function rideStrainFacts(
  zone: PowerZoneNumber | undefined,
  { load, effort }: Pick<RideEffort, 'load' | 'effort'>,
): readonly string[] {
  const label = formatZoneLabel(zone)
  return load > 0 ? [label, `Load ${Math.round(load)}`, `Effort ${formatEffort(effort)}`] : [label]
}

export interface ChangeWords {
  readonly words: string
  readonly direction: 'up' | 'down' | 'level'
  readonly judgement: 'better' | 'worse' | 'none'
}

/** A change against an earlier time, in steps that mean something. */
export function changeVersusWords(
  change: number,
  options: {
    readonly step: number
    readonly show: (change: number) => string
    readonly against: string
    readonly upIsBetter: boolean
  },
): ChangeWords {
  const { step, show, against, upIsBetter } = options
  const rounded = Math.round(change / step) * step
  if (rounded === 0) return { words: `no change vs ${against}`, direction: 'level', judgement: 'none' }
  const judgement = rounded > 0 === upIsBetter ? 'better' : 'worse'
  return {
    words: `${show(rounded)} vs ${against} · ${judgement}`,
    direction: rounded > 0 ? 'up' : 'down',
    judgement,
  }
}

function signOf(value: number): string {
  return value < 0 ? minusSign : '+'
}
