import { clamp } from '#core/base/statistics.ts'

export type Domain = readonly [low: number, high: number]

export interface ChartTick {
  readonly value: number
  readonly label: string
}

/** Places days and values in a drawing that is one unit wide for each day and 100 high, then stretched. */
export interface ChartScale {
  readonly count: number
  /** The first and the last day stand at the edges. */
  readonly points: boolean
  /** There are too many days for marks of their own. */
  readonly dense: boolean
  /** As a share of a day's width. */
  readonly barWidth: number
  x(index: number): number
  y(value: number): number
  /** In percent of the plot, for what stands over the drawing. */
  left(index: number): number
  /** So near the end that words have room on one side only. */
  isAtEnd(index: number): boolean
  bottom(value: number): number
  /** The day nearest to a share of the width. */
  indexAt(share: number): number
}

/** A week of days has room for words on each. */
export const mostWordedDays = 7
/** A month of them has room for marks that can be told apart. */
export const mostSingleDays = 31

export function chartScale(days: number, [low, high]: Domain, points = false): ChartScale {
  const count = Math.max(1, days)
  const onEdges = points && count > 1
  const share = (index: number) => (onEdges ? index / (count - 1) : (index + 0.5) / count)
  const bottom = (value: number) => ((clamp(value, low, high) - low) / (high - low)) * 100
  return {
    count,
    points,
    dense: count > mostSingleDays,
    barWidth: count <= mostWordedDays ? 0.5 : count <= mostSingleDays ? 0.7 : 0.8,
    x: (index) => share(index) * count,
    y: (value) => 100 - bottom(value),
    left: (index) => share(index) * 100,
    isAtEnd: (index) => share(index) > 0.97,
    bottom,
    indexAt: (at) => clamp(onEdges ? Math.round(at * (count - 1)) : Math.floor(at * count), 0, count - 1),
  }
}

export interface ValueAxis {
  readonly domain: Domain
  readonly ticks: readonly number[]
}

/** Grows by whole ticks until all values fit, so that no rider's usual lies on the edge. */
export function grownAxis({ domain, ticks }: ValueAxis, values: readonly number[]): ValueAxis {
  const step = ticks.length > 1 ? ticks[1]! - ticks[0]! : 0
  if (!(step > 0)) return { domain, ticks }
  let [low, high] = domain
  const grown = [...ticks]
  for (const value of values) {
    while (value < low && low > 0) {
      low = Math.max(0, low - step)
      if (grown[0]! - step >= low) grown.unshift(grown[0]! - step)
    }
    while (value > high) {
      high += step
      if (grown.at(-1)! + step <= high) grown.push(grown.at(-1)! + step)
    }
  }
  return { domain: [low, high], ticks: grown }
}

const mostLoadTicks = 4

/** Every 50, or every 100, 200 and so on where those would stand over one another. */
export function loadTicks(top: number): readonly number[] {
  let step = 50
  while (top / step > mostLoadTicks) step *= 2
  return Array.from({ length: Math.floor(top / step) }, (_, index) => (index + 1) * step)
}
