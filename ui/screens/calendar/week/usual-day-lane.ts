import type { WeekSlot } from '#core/contract/records/athlete-records.ts'
import type { WeekdayReading } from '#core/schedule/rhythm/weekday-reading.ts'
import { weekSlotOf } from '#core/schedule/usual-week.ts'
import { capitalize } from '#core/words/phrases.ts'
import { usualDayLength, usualDayWords } from '#core/words/usual-day.ts'
import type { DayMark, LaneEntry, UsualDayReading } from './week-day.ts'

export interface UsualWeekInput {
  readonly riderWeek: readonly WeekSlot[]
  readonly readings: readonly WeekdayReading[]
  readonly usualLoaded: boolean
  readonly usualFailed: boolean
}

/** What is known of a weekday, before the day itself is looked at. */
export function readUsualDay(weekday: number, input: UsualWeekInput): UsualDayReading {
  if (input.usualFailed) return { kind: 'unread' }
  if (!input.usualLoaded) return { kind: 'loading' }
  const slot = weekSlotOf(input.riderWeek, weekday)
  if (!slot) return { kind: 'unknown' }
  const reading = input.readings[weekday]
  if (
    slot.kind !== 'off' &&
    slot.source === 'learned' &&
    reading?.old &&
    reading.freshness.basis === 'old_only'
  ) {
    const length = capitalize(usualDayLength(slot))
    return { kind: 'old', slot, words: `${length}, from your ${reading.old.year} rides. Still right?` }
  }
  return { kind: 'set', words: usualDayWords(slot) }
}

/** A usual day is told only where the day does not speak for itself. */
export function laneOf(
  reading: UsualDayReading,
  slot: WeekSlot | undefined,
  entries: readonly LaneEntry[],
  marks: readonly DayMark[],
): UsualDayReading {
  if (reading.kind !== 'set' || !slot) return reading
  if (slot.kind === 'off') return marks.some(({ longer }) => !longer) ? { kind: 'said' } : reading
  if (slot.longRide === 'most' || slot.longRide === 'sometimes') return reading
  return entries.length > 0 ? { kind: 'said' } : reading
}
