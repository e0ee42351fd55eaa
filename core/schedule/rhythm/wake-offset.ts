import { medianOfValues } from '../../base/statistics.ts'
import type { WeekSlot } from '../../contract/records/athlete-records.ts'
import { ridingWeekdays } from '../usual-week.ts'
import { weekQuestionTimings } from './rhythm-thresholds.ts'
import type { WeekdayReading } from './weekday-reading.ts'

const { wakeOffsetSayMinutes, wakeOffsetMinNights } = weekQuestionTimings

/** How long after waking up the rider usually rides; nothing when it is too long to belong together. */
export function wakeOffsetOf(
  week: readonly WeekSlot[],
  readings: readonly WeekdayReading[],
): number | undefined {
  const riding = ridingWeekdays(week)
  const offsets = readings.flatMap(({ weekday, afterWaking }) =>
    riding.includes(weekday) ? afterWaking : [],
  )
  if (offsets.length < wakeOffsetMinNights) return undefined
  const minutes = Math.round(medianOfValues(offsets) / 5) * 5
  return minutes <= wakeOffsetSayMinutes ? minutes : undefined
}
