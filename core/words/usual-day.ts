import type { WeekSlot } from '../contract/records/athlete-records.ts'
import { formatMinutes } from './durations.ts'

/** `up to 45 min, long some weeks` */
export function usualDayLength({ minutes, longRide }: Pick<WeekSlot, 'minutes' | 'longRide'>): string {
  const length = minutes === undefined ? 'a riding day' : `up to ${formatMinutes(minutes)}`
  if (longRide === 'most') return `${length}, long most weeks`
  return longRide === 'sometimes' ? `${length}, long some weeks` : length
}

export function usualDayWords(slot: Pick<WeekSlot, 'kind' | 'minutes' | 'longRide'>): string {
  return slot.kind === 'off' ? 'Usually off' : `Usually ${usualDayLength(slot)}`
}

export function slotKindWord({ kind }: { readonly kind?: WeekSlot['kind'] | undefined }): string {
  return kind === 'off' ? 'Off' : 'Riding day'
}

export function slotLengthWord({ kind, minutes }: Pick<WeekSlot, 'kind' | 'minutes'>): string {
  if (kind === 'off') return 'Off'
  return minutes === undefined ? 'Ride' : formatMinutes(minutes)
}
