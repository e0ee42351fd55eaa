/*
 * Puts a calendar entry into words twice over: as one spoken label and as short chips for the eye.
 * It also sums up a day's totals as text. Ridden entries take their figures from the ride's
 * metrics and planned ones from the calendar row, so the two chip builders differ in rounding and
 * in units. The functions are pure and depend only on their arguments.
 */
import type { ScheduledWorkout } from '../contract/records/calendar-records.ts'
import type { Ride } from '../contract/records/ride-records.ts'
import type { WeekTotals } from '../contract/records/schedule-views.ts'
import type { DayItem } from '../schedule/day-items.ts'
import { hasLoad } from '../training/rides/ridden-workout.ts'
import { plannedActivityLabel } from './activities.ts'
import { formatClock, formatHoursMinutesClock } from './durations.ts'
import { formatEffort } from './efforts.ts'
import { lowerFirst } from './phrases.ts'
import { tooLongWords } from './usual-week.ts'

const statusWords: Readonly<Record<DayItem['status'], string>> = {
  ridden: 'ridden',
  cutShort: 'cut short',
  planned: 'planned',
  missed: 'missed',
  skipped: 'skipped',
  rodeOther: 'rode another',
}

/** What became of an entry, where its look alone does not tell. */
export function entryStatusWord({ status }: Pick<DayItem, 'status'>): string | undefined {
  // Undefined for the two ordinary outcomes; `cutShort`, for one, gives `cut short`. The spoken
  // label reads `statusWords` directly, so it names those two as well.
  return status === 'ridden' || status === 'planned' ? undefined : statusWords[status]
}

/** An entry of the calendar for those who hear it. */
export function dayItemLabel(item: DayItem): string {
  // The union carries `tooLongFor` only on planned entries, so `kind` has to be checked before it
  // is read.
  const tooLongFor = item.kind === 'planned' ? item.tooLongFor : undefined
  return [
    ...(item.title ? [item.title.full] : []),
    item.name,
    statusWords[item.status],
    ...(tooLongFor === undefined ? [] : [lowerFirst(tooLongWords(tooLongFor))]),
    ...(item.heart ? ['heart-rate ride'] : []),
  ].join(', ')
}

/** `1:05:00`, `Load 62`, `Effort 0.82` */
function rideChips(ride: Ride): string[] {
  const { durationSeconds, load, effort } = ride.metrics
  const length = formatClock(durationSeconds)
  // Without a load the effort goes too, and the length stands alone.
  if (!hasLoad(ride)) return [length]
  return [length, `Load ${Math.round(load)}`, `Effort ${formatEffort(effort)}`]
}

/** As `rideChips`, for what is planned. */
function plannedChips(row: ScheduledWorkout): string[] {
  const { activity, durationSeconds, load, effort } = row
  // Each missing figure drops its own chip, so the list may be empty. Cycling is taken for granted
  // and gets no label. An effort of 82 becomes `Effort 0.82`.
  return [
    ...(activity === 'cycling' ? [] : [plannedActivityLabel(row).label]),
    ...(durationSeconds === undefined ? [] : [formatHoursMinutesClock(durationSeconds)]),
    ...(load === undefined ? [] : [`Load ${load}`]),
    // the calendar keeps it in percent
    ...(effort === undefined ? [] : [`Effort ${formatEffort(effort / 100)}`]),
  ]
}

export function dayChips(item: DayItem): string[] {
  return item.kind === 'ride' ? rideChips(item.ride) : plannedChips(item.planned)
}

type DayTotals =
  | { readonly kind: 'ridden' | 'planned'; readonly text: string }
  | {
      readonly kind: 'doneOfPlanned'
      readonly done: string
      readonly load: string
      /** Of the time. */
      readonly fraction: number
    }

/** What was ridden of all that was planned. */
export function dayTotals({
  ridden,
  planned,
}: {
  readonly ridden: WeekTotals
  readonly planned: WeekTotals
}): DayTotals | undefined {
  // Either figure is enough: a plan with a load but no length still counts as planned.
  const isPlanned = planned.seconds > 0 || planned.load > 0
  if (ridden.seconds > 0 && isPlanned) {
    // `planned` is added to what was ridden, so it has to hold only what is still open. With 3600
    // s ridden and 1800 s planned, the text is `1:00 of 1:30 ridden` and the fraction about 0.67.
    // The sum can't be zero here, because some time was ridden.
    const seconds = ridden.seconds + planned.seconds
    return {
      kind: 'doneOfPlanned',
      done: `${formatHoursMinutesClock(ridden.seconds)} of ${formatHoursMinutesClock(seconds)} ridden`,
      load: `Load ${Math.round(ridden.load)} of ${Math.round(ridden.load + planned.load)}`,
      fraction: ridden.seconds / seconds,
    }
  }
  if (ridden.seconds > 0) return { kind: 'ridden', text: totalsText(ridden, 'ridden') }
  return isPlanned ? { kind: 'planned', text: totalsText(planned, 'planned') } : undefined
}

function totalsText({ seconds, load }: WeekTotals, word: string): string {
  return `${formatHoursMinutesClock(seconds)} ${word}${load > 0 ? ` · Load ${Math.round(load)}` : ''}`
}
