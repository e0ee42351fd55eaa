import { slotMinutes, type WeekSlot } from '../contract/records/athlete-records.ts'

/** How long a usual day may be, in minutes. */
export const slotMinuteChoices = slotMinutes

export type Slot = Pick<WeekSlot, 'weekday' | 'createdAt'>
export type SlotTime = Pick<WeekSlot, 'kind' | 'minutes'>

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

/** The usual days on which the rider rides, Monday first. */
export function ridingDays<S extends Slot & SlotTime>(slots: readonly S[]): S[] {
  return weekSlotsByDay(slots).flatMap((slot) => (slot && slot.kind !== 'off' ? slot : []))
}

export function ridingWeekdays(slots: readonly (Slot & SlotTime)[]): number[] {
  return ridingDays(slots).map(({ weekday }) => weekday)
}

/** How long the rider has on a usual day; nothing on a day off, or where they never said. */
export function dayMinutes(slot: SlotTime | undefined): SlotTime['minutes'] {
  return slot?.kind === 'off' ? undefined : slot?.minutes
}

/** The usual days that the rider gave themselves: what was learned from their rides is no answer. */
export function givenDays(slots: readonly WeekSlot[]): WeekSlot[] {
  return slots.filter(({ source }) => source !== 'learned')
}

export function longestSetDayMinutes(slots: readonly WeekSlot[]): number {
  return Math.max(0, ...givenDays(slots).map((slot) => dayMinutes(slot) ?? 0))
}

/** Whether a ride fits the time that the rider has that day. A day without minutes takes any ride. */
export type SlotFit =
  | { readonly fits: true; readonly slotMinutes?: number }
  | { readonly fits: false; readonly slotMinutes: number; readonly overBySeconds: number }

export function fitsWeekSlot(seconds: number, slot: SlotTime | undefined): SlotFit {
  const slotMinutes = dayMinutes(slot)
  if (slotMinutes === undefined) return { fits: true }
  const overBySeconds = seconds - slotMinutes * 60
  return overBySeconds > 0 ? { fits: false, slotMinutes, overBySeconds } : { fits: true, slotMinutes }
}
