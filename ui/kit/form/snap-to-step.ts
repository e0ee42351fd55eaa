import { clamp } from '#core/base/statistics.ts'

interface SteppedRange {
  readonly min: number
  readonly max: number
  readonly step: number
}

/** The nearest step, counted from the lower bound. Six decimals keep tenths exact. */
export function snapToStep(value: number, { min, max, step }: SteppedRange): number {
  const snapped = min + Math.round((value - min) / step) * step
  return clamp(Number(snapped.toFixed(6)), min, max)
}
