import type { Day } from '#core/base/days.ts'
import { type NightReading, readingToAbsolute } from '#core/nights/night-readings.ts'
import { sleepTrackers } from '#core/nights/sleep-trackers.ts'
import type { NightMeasure } from '#core/nights/tracker-readings.ts'
import { measureWords, readingLine, unreadReason } from '#core/words/night-readings.ts'
import { readingScale } from '#platform/ride/analysis/reading-scale.ts'
import type { ReadingBarProps } from '../../../parts/figures/index.ts'

/** What a bar shows at least, from the usual; for time asleep in minutes. */
const leastRange: Readonly<Record<NightMeasure, { readonly low: number; readonly high: number }>> = {
  hrv: { low: -25, high: 25 },
  heartRate: { low: -6, high: 6 },
  breathing: { low: -1.5, high: 1.5 },
  asleep: { low: 330, high: 510 },
}

/** One night's combined reading as a bar. */
export function readingBarProps(
  reading: NightReading,
  view: ReadingBarProps['view'],
  day: Day,
  today: Day,
): ReadingBarProps {
  const { measure, read, value, range, normal, unit } = reading
  const toAbsolute = readingToAbsolute(reading)
  const span = (ends: { readonly low: number; readonly high: number }) => ({
    low: toAbsolute ? toAbsolute(ends.low) : ends.low,
    high: toAbsolute ? toAbsolute(ends.high) : ends.high,
  })
  const measurements = reading.trackers.flatMap(({ tracker, state, value: own }) => {
    const isShown = state === 'counted' || state === 'learning'
    if (!isShown || own === undefined || (measure !== 'asleep' && tracker !== unit?.tracker)) return []
    return [{ label: sleepTrackers[tracker].device, value: own, counted: state === 'counted' }]
  })
  const drawn = {
    measurements,
    ...(toAbsolute && read && range && value !== undefined
      ? { reading: { ...span(range), value: toAbsolute(value) } }
      : { learning: { until: unreadReason(reading, day, today) } }),
    ...(toAbsolute && normal ? { normal: span(normal) } : {}),
  }
  const { format, formatBare } = measureWords[measure]
  const least = leastRange[measure]
  return {
    ...drawn,
    view,
    endsNamed: false,
    scale: readingScale([drawn], measure === 'asleep' ? least : span(least)),
    format,
    formatBare,
    label: readingLine(reading, day, today),
  }
}
