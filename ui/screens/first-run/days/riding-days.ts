import { newId } from '#core/base/ids.ts'
import type { slotMinutes, WeekSlot } from '#core/contract/records/athlete-records.ts'
import { givenDays, ridingDays } from '#core/schedule/usual-week.ts'
import { countNoun } from '#core/words/numbers.ts'
import type { WeekStore } from '#platform/rider/week-store.ts'

export type RideMinutes = (typeof slotMinutes)[number]

/** How many minutes the rider has on each weekday that they ride on, once they said it; Monday is 0. */
export type RidingDays = ReadonlyMap<number, RideMinutes | undefined>

/** For a day whose length the rider never gave. */
const usualMinutes = 60

export function ownRidingDays(slots: readonly WeekSlot[]): RidingDays {
  return new Map(
    ridingDays(givenDays(slots)).map(({ weekday, minutes = usualMinutes }) => [weekday, minutes]),
  )
}

export function weekdaysOf(days: RidingDays): number[] {
  return [...days.keys()].sort((a, b) => a - b)
}

export function withDay(days: RidingDays, weekday: number, minutes: RideMinutes | undefined): RidingDays {
  return new Map(days).set(weekday, minutes)
}

export function withoutDay(days: RidingDays, weekday: number): RidingDays {
  return new Map([...days].filter(([day]) => day !== weekday))
}

/** Every other day becomes one off. The changes are told as one. */
export async function saveWeekDays(week: Pick<WeekStore, 'setDay'>, days: RidingDays): Promise<void> {
  const sitting = newId('scheduleSitting')
  for (let weekday = 0; weekday < 7; weekday += 1) {
    const minutes = days.get(weekday)
    await week.setDay(weekday, minutes ? { kind: 'ride', minutes } : { kind: 'off' }, sitting)
  }
}

/** `3 hours 15 minutes a week.` */
export function weekTotalWords(days: RidingDays): string {
  const total = [...days.values()].reduce<number>((sum, minutes) => sum + (minutes ?? 0), 0)
  const parts = [
    total >= 60 && countNoun(Math.floor(total / 60), 'hour', 'hours'),
    total % 60 > 0 && countNoun(total % 60, 'minute', 'minutes'),
  ]
  return `${parts.filter(Boolean).join(' ')} a week.`
}
