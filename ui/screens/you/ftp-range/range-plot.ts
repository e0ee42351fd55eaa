import { type Day, daysBetween } from '#core/base/days.ts'
import { clamp } from '#core/base/statistics.ts'
import type { BaselineReport } from '#core/training/baselines/baseline-report.ts'
import type { FtpReading } from '#core/training/ftp/ftp-efforts.ts'

/** The three steps in which the range is explained. */
export const rangeSteps = { hardOnly: 0, recentOnly: 1, rangeNow: 2 } as const
export const rangeStepCount = 3

export interface RangeEvidence {
  readonly readings: readonly FtpReading[]
  readonly ftp: NonNullable<BaselineReport['ftp']>
}

/** What the plot shows at one step: watts upwards, days along. */
export interface RangeAxes {
  readonly bottom: number
  readonly top: number
  readonly start: Day
  /** In days. */
  readonly span: number
}

export const plot = { width: 600, left: 40, right: 584, top: 24, bottomMargin: 28 } as const

export function rangeAxes({ readings, ftp }: RangeEvidence, step: number, today: Day): RangeAxes {
  const isLast = step === rangeSteps.rangeNow
  const { history, now } = ftp
  const watts = [
    ...readings.map((reading) => reading.watts),
    ...(isLast ? [history.low, history.high, now.low, now.high] : []),
  ]
  const [min, max] = [Math.min(...watts), Math.max(...watts)]
  const pad = Math.max(4, (max - min) * 0.08)
  const days = readings.map((reading) => reading.localDate).sort()
  const first = days[0] ?? today
  const start = first < today ? first : today
  const end = isLast ? today : (days.at(-1) ?? today)
  return {
    bottom: Math.floor((min - pad) / 5) * 5,
    top: Math.ceil((max + pad) / 5) * 5,
    start,
    span: Math.max(1, daysBetween(start, end)),
  }
}

/** Where days and watts stand in a plot of that height. */
export function rangePlaces({ bottom, top, start, span }: RangeAxes, height: number) {
  const base = height - plot.bottomMargin
  return {
    base,
    x: (day: Day) =>
      plot.left + ((daysBetween(start, day) + span * 0.03) / (span * 1.06)) * (plot.right - plot.left),
    y: (watts: number) => base - ((watts - bottom) / (top - bottom)) * (base - plot.top),
  }
}

/** The glow of a range is strongest at its value. */
export function glowStops(range: {
  readonly low: number
  readonly high: number
  readonly value: number
}): readonly { readonly offset: number; readonly opacity: number }[] {
  const { low, high, value } = range
  const at = high > low ? clamp((high - value) / (high - low), 0, 1) : 0.5
  return [
    { offset: 0, opacity: 0.25 },
    { offset: at / 2, opacity: 0.55 },
    { offset: at, opacity: 1 },
    { offset: at + (1 - at) / 2, opacity: 0.55 },
    { offset: 1, opacity: 0.25 },
  ]
}
