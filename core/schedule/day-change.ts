import type { SlotKind, WeekSlot } from '../contract/records/athlete-records.ts'

/** What becomes of a day of the usual week. What it does not name stays as it was. */
export interface DayChange extends Partial<Pick<WeekSlot, 'minutes' | 'eatBefore' | 'longRide'>> {
  readonly kind: SlotKind
  /** Null ends the commute. */
  readonly commute?: WeekSlot['commute'] | null
}

const defaultMinutes = 60

export function applyDayChange(slot: WeekSlot, change: DayChange): WeekSlot {
  const { minutes, eatBefore, longRide, commute: _, ...kept } = slot
  const commute = change.commute === undefined ? slot.commute : change.commute
  const day: WeekSlot = { ...kept, kind: change.kind, ...(commute ? { commute } : {}) }
  if (change.kind === 'off') return day
  const eating = change.eatBefore ?? eatBefore
  const long = change.longRide ?? longRide
  return {
    ...day,
    minutes: change.minutes ?? minutes ?? defaultMinutes,
    ...(eating ? { eatBefore: eating } : {}),
    ...(long ? { longRide: long } : {}),
  }
}

/** A day as the log of changes writes it. */
export function dayValueOf(slot: Pick<WeekSlot, 'kind' | 'minutes'> | undefined): string | number {
  if (!slot) return 'unset'
  return slot.kind === 'off' ? 'off' : (slot.minutes ?? 'ride')
}
