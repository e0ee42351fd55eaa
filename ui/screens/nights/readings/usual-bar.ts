import { readingScale } from '#platform/ride/analysis/reading-scale.ts'
import type { ReadingBarProps } from '../../../parts/figures/index.ts'
import type { TileReading, UsualReading } from './tracker-tiles.ts'

/** A number of one tracker as a bar. What can't be less than nothing doesn't reach below 0. */
export function usualBarProps(label: TileReading['label'], usual: UsualReading): ReadingBarProps {
  const { lower, upper, value, step, format, formatBare } = usual
  const half = Math.max(0.1 * (upper - lower), 0.005 * Math.abs(value), step / 2)
  const floor = lower >= 0 && value >= 0 ? 0 : Number.NEGATIVE_INFINITY
  const reading =
    value - half < floor
      ? { low: value, value, high: value }
      : { low: value - half, value, high: value + half }
  const normal = { low: lower, high: upper }
  const around = Math.max(0.25 * Math.abs(value), 5 * step)
  const least = { low: Math.max(floor, value - around), high: value + around }
  const scale = readingScale([{ reading, normal }], least)
  return {
    view: 'glance',
    reading,
    normal,
    scale: { min: Math.max(floor, scale.min), max: scale.max },
    format,
    formatBare,
    label: `${label} ${format(value)}, your usual range ${formatBare(lower)} to ${formatBare(upper)}`,
  }
}
