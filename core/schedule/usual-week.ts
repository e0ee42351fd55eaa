import { weekdayNames } from '../base/day-words.ts'
import { groupBy } from '../base/group-by.ts'
import { slotMinutes, type WeekSlot } from '../contract/records/athlete-records.ts'
import { formatMinutes } from '../words/durations.ts'
import { numberWord } from '../words/numbers.ts'
import { capitalize, joinWithAnd } from '../words/phrases.ts'

/** How long a usual day may be, in minutes. */
export const slotMinuteChoices = slotMinutes

export const eatBeforeWords: Readonly<Record<NonNullable<WeekSlot['eatBefore']>, string>> = {
  nothing: 'Nothing',
  quick: 'Something quick',
  snack: 'A snack',
  meal: 'A real meal',
}

type Slot = Pick<WeekSlot, 'weekday' | 'createdAt'>
type SlotTime = Pick<WeekSlot, 'kind' | 'minutes'>

/** The usual day of a weekday; of several, the one created first. */
export function weekSlotOf<S extends Slot>(slots: readonly S[], weekday: number): S | undefined {
  return weekSlotsByDay(slots)[weekday]
}

/** One usual day or none for each weekday, Monday first. */
export function weekSlotsByDay<S extends Slot>(slots: readonly S[]): (S | undefined)[] {
  const byDay = Array.from<S | undefined>({ length: 7 })
  for (const slot of slots) {
    const first = byDay[slot.weekday]
    if (!first || slot.createdAt < first.createdAt) byDay[slot.weekday] = slot
  }
  return byDay
}

export function ridingWeekdays(slots: readonly (Slot & SlotTime)[]): number[] {
  return weekSlotsByDay(slots).flatMap((slot) => (slot && slot.kind !== 'off' ? slot.weekday : []))
}

/** Whether a ride fits the time that the rider has that day. A day without minutes takes any ride. */
export type SlotFit =
  | { readonly fits: true; readonly slotMinutes?: number }
  | { readonly fits: false; readonly slotMinutes: number; readonly overBySeconds: number }

export function fitsWeekSlot(seconds: number, slot: SlotTime | undefined): SlotFit {
  if (!slot || slot.kind === 'off' || slot.minutes === undefined) return { fits: true }
  const overBySeconds = seconds - slot.minutes * 60
  return overBySeconds > 0
    ? { fits: false, slotMinutes: slot.minutes, overBySeconds }
    : { fits: true, slotMinutes: slot.minutes }
}

export function slotFitLines(fit: SlotFit, weekday: number): string[] {
  if (!fit.fits) return [usualTimeLine(fit.slotMinutes, weekday)]
  const length = fit.slotMinutes === undefined ? '' : ` (${formatMinutes(fit.slotMinutes)})`
  return [`Fits your ${weekdayNames[weekday]}${length}.`]
}

export function slotFitMarker(fit: SlotFit): string | undefined {
  return fit.fits ? undefined : `Longer than your scheduled ${formatMinutes(fit.slotMinutes)}`
}

export function usualTimeLine(minutes: number, weekday: number): string {
  return `You normally have ${formatMinutes(minutes)} on ${weekdayNames[weekday]}.`
}

/** The usual week in a sentence. */
export function weekSummaryText(slots: readonly (Slot & SlotTime)[], wakeOffsetMinutes?: number): string {
  const riding = weekSlotsByDay(slots).flatMap((slot) => (slot && slot.kind !== 'off' ? slot : []))
  if (riding.length === 0) {
    return slots.length === 0
      ? 'Not set yet. Ormelo learns it from your rides, or you can fill it in here.'
      : "Every day you've set is a rest day."
  }
  const count = `${capitalize(numberWord(riding.length))} ${riding.length === 1 ? 'ride' : 'rides'} a week`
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
