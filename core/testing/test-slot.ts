import type { WeekSlot } from '../contract/records/athlete-records.ts'

const at = '2026-01-01T00:00:00.000Z'

/** A day of a rider's usual week, on which they ride. */
export function testSlot(weekday: number, fields: Partial<WeekSlot> = {}): WeekSlot {
  const id = `ws_${weekday}`
  return { id, weekday, kind: 'ride', source: 'asked', createdAt: at, updatedAt: at, ...fields }
}
