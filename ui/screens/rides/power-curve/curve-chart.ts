import { clamp, maxOfPresent } from '#core/base/statistics.ts'
import type { RideCurves } from '#core/contract/records/ride-records.ts'
import { curveDurations } from '#core/training/rides/power-curve.ts'

type Values = readonly (number | null)[]

/** The mean-max power of a ride, and the best of others to read it against. */
interface CurveInput {
  readonly ride: RideCurves
  readonly best?: Pick<RideCurves, 'power'> | undefined
}

export interface CurveChart {
  /** The index of the longest duration shown. */
  readonly last: number
  /** The watts at which grid lines stand, lowest first. */
  readonly grid: readonly number[]
  /** Where a duration and a value stand, in hundredths from the left and from the top. */
  readonly x: (index: number) => number
  readonly y: (watts: number) => number
  /** Where the ride was better than any other. */
  readonly records: readonly number[]
}

/** One minute: a shorter ride still gets a curve to look at. */
const shortestLast = 4
const gridSteps = [10, 20, 25, 50, 100, 200, 250, 500, 1000]
const mostGridSteps = 5

export function curveChart({ ride, best }: CurveInput): CurveChart {
  const curves: readonly Values[] = [ride.power, ride.weighted, ...(best ? [best.power] : [])]
  const powers = [ride.power, ...(best ? [best.power] : [])]
  const longest = Math.max(...powers.map((values) => values.findLastIndex((watts) => watts !== null)))
  const last = clamp(longest, shortestLast, curveDurations.length - 1)
  const shown = curves.flatMap((values) => values.slice(0, last + 1)).filter((watts) => watts !== null)
  const { bottom, top, step } = wattScale(shown)
  return {
    last,
    grid: Array.from({ length: Math.round((top - bottom) / step) + 1 }, (_, line) => bottom + line * step),
    x: (index) => (Math.log(curveDurations[index]!) / Math.log(curveDurations[last]!)) * 100,
    y: (watts) => (1 - (watts - bottom) / (top - bottom)) * 100,
    records: best ? recordsOf(ride.power, best.power).filter((index) => index <= last) : [],
  }
}

/** The duration nearest to a place from the left, in hundredths; of two, the shorter. */
export function durationAt({ last, x }: CurveChart, place: number): number {
  let nearest = 0
  for (let index = 1; index <= last; index += 1) {
    if (Math.abs(x(index) - place) < Math.abs(x(nearest) - place)) nearest = index
  }
  return nearest
}

/** One line for every stretch without a gap, in a drawing 1000 wide and 100 high. */
export function curvePath(values: Values, { last, x, y }: CurveChart): string {
  const shown = values.slice(0, last + 1)
  return shown
    .map((watts, index) => {
      if (watts === null) return ''
      const isOn = index > 0 && shown[index - 1] !== null
      return `${isOn ? 'L' : 'M'} ${(x(index) * 10).toFixed(1)} ${y(watts).toFixed(1)}`
    })
    .filter(Boolean)
    .join(' ')
}

/** `5 s`, `20 min`, `1 h` */
export function durationLabel(seconds: number): string {
  if (seconds < 60) return `${seconds} s`
  return seconds < 3600 ? `${seconds / 60} min` : `${seconds / 3600} h`
}

/** `5s`, `20m`, `1h` */
export function durationAxisLabel(seconds: number): string {
  const [count, unit] = durationLabel(seconds).split(' ')
  return `${count}${unit!.charAt(0)}`
}

function wattScale(watts: readonly number[]) {
  const most = Math.max(1, maxOfPresent(watts, (value) => value) ?? 0)
  const least = watts.length > 0 ? Math.min(...watts) : 0
  const scaleOf = (step: number) => ({
    step,
    bottom: Math.max(0, Math.floor((least * 0.6) / step) * step),
    top: Math.max(step, Math.ceil((most * 1.05) / step) * step),
  })
  const scales = gridSteps.map(scaleOf)
  return scales.find(({ step, bottom, top }) => (top - bottom) / step <= mostGridSteps) ?? scales.at(-1)!
}

function recordsOf(ride: Values, best: Values): number[] {
  return ride.flatMap((watts, index) => {
    const other = best[index] ?? null
    return watts !== null && other !== null && watts > 0 && watts > other ? [index] : []
  })
}
