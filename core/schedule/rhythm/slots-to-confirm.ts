import { instantOf } from '../../base/days.ts'
import { present } from '../../base/present.ts'
import type { WeekSlot } from '../../contract/records/athlete-records.ts'
import { weekSlotsByDay } from '../usual-week.ts'
import type { WeekdayReading } from './weekday-reading.ts'

const proposedPrefix = 'learned-'

/** The learned days of the week, those included that the rides only propose so far. */
export function slotsToConfirm(
  week: readonly WeekSlot[],
  readings: readonly WeekdayReading[],
  nowMs: number,
): WeekSlot[] {
  const at = instantOf(nowMs)
  const slots = weekSlotsByDay(week)
  return readings.flatMap(({ weekday, kind, minutes, longRide, count }): WeekSlot[] => {
    const slot = slots[weekday]
    if (slot) return slot.source === 'learned' ? [slot] : []
    if (kind !== 'pattern') return []
    const proposed = {
      id: `${proposedPrefix}${weekday}`,
      weekday,
      kind: 'ride' as const,
      minutes,
      longRide,
      source: 'learned' as const,
      learnedCount: count,
      createdAt: at,
      updatedAt: at,
    }
    return [present(proposed)]
  })
}

/** Whether a slot stands only in the reading, not yet in the rider's week. */
export function isProposedSlot({ id }: Pick<WeekSlot, 'id'>): boolean {
  return id.startsWith(proposedPrefix)
}
