import { weekdayNames } from '../base/day-words.ts'
import { groupBy } from '../base/group-by.ts'
import type { WeekSlot } from '../contract/records/athlete-records.ts'
import type { PlannedDayFit } from '../schedule/planned-day-fit.ts'
import { ridingDays, type Slot, type SlotFit, type SlotTime } from '../schedule/usual-week.ts'
import { formatMinutes } from './durations.ts'
import { countInWords } from './numbers.ts'
import { capitalize, joinWithAnd } from './phrases.ts'

export const eatBeforeWords: Readonly<Record<NonNullable<WeekSlot['eatBefore']>, string>> = {
  nothing: 'Nothing',
  quick: 'Something quick',
  snack: 'A snack',
  meal: 'A real meal',
}

/** Says nothing of a day whose time nobody knows. */
export function dayFitLines({ fit, weekday, slotMinutes }: PlannedDayFit): string[] {
  return slotMinutes === undefined ? [] : slotFitLines(fit, weekday)
}

export function slotFitLines(fit: SlotFit, weekday: number): string[] {
  if (!fit.fits) return [usualTimeLine(fit.slotMinutes, weekday)]
  const length = fit.slotMinutes === undefined ? '' : ` (${formatMinutes(fit.slotMinutes)})`
  return [`Fits your ${weekdayNames[weekday]}${length}.`]
}

/** The mark of a ride that is longer than its day allows. */
export function tooLongWords(slotMinutes: number): string {
  return `Longer than your scheduled ${formatMinutes(slotMinutes)}`
}

export function usualTimeLine(minutes: number, weekday: number): string {
  return `You normally have ${formatMinutes(minutes)} on ${weekdayNames[weekday]}.`
}

/** The usual week in a sentence. */
export function weekSummaryText(slots: readonly (Slot & SlotTime)[], wakeOffsetMinutes?: number): string {
  const riding = ridingDays(slots)
  if (riding.length === 0) {
    return slots.length === 0
      ? 'Not set yet. Ormelo learns it from your rides, or you can fill it in here.'
      : 'Every day you’ve set is a rest day.'
  }
  const count = `${capitalize(countInWords(riding.length, 'ride', 'rides'))} a week`
  const wake = wakeOffsetMinutes === undefined ? '' : `, about ${wakeOffsetMinutes} minutes after you wake`
  return `${count}${wake}${ridingLengths(riding)}.`
}

function ridingLengths(riding: readonly (Slot & SlotTime)[]): string {
  const byMinutes = groupBy(riding, (slot) => slot.minutes)
  if (byMinutes.size === 1) return lengthLimit(riding[0]?.minutes, ', ')
  const groups = [...byMinutes].map(([minutes, days]) => {
    const names = days.map(({ weekday }) => `${weekdayNames[weekday]}s`)
    return `${joinWithAnd(names)}${lengthLimit(minutes, ' ')}`
  })
  return `: ${groups.join(', ')}`
}

const lengthWords: Readonly<Record<number, string>> = { 30: 'half an hour', 60: 'an hour', 120: 'two hours' }

function lengthLimit(minutes: number | undefined, lead: string): string {
  return minutes === undefined ? '' : `${lead}up to ${lengthWords[minutes] ?? `${minutes} minutes`}`
}
