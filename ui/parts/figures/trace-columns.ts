import type { TimeWindow } from './time-window.ts'

/** Readings over time, reduced to one mean for each column of a drawing. */
export interface TraceColumns {
  /** Costs the same however much is there already. */
  add(second: number, value: number): void
  /** A line with a break wherever nothing was read. */
  path(yOf: (value: number) => number): string
}

/** Where a rider who went back rides some seconds again, the newer ones take the place of the older. */
export function createTraceColumns({ from, to }: TimeWindow, width: number): TraceColumns {
  const seconds = Math.max(1, to - from)
  const count = Math.max(1, Math.min(Math.round(width), Math.ceil(seconds)))
  const sums = new Float64Array(count)
  const readings = new Uint32Array(count)
  const passes = new Uint32Array(count)
  let pass = 0
  let lastSecond = Number.NEGATIVE_INFINITY

  return {
    add(second, value) {
      if (second <= lastSecond) pass += 1
      lastSecond = second
      // multiplied first: a share that is rounded would leave some columns empty
      const column = Math.floor(((second - from) * count) / seconds)
      if (column < 0 || column >= count) return
      if (passes[column] !== pass) {
        passes[column] = pass
        sums[column] = 0
        readings[column] = 0
      }
      sums[column]! += value
      readings[column]! += 1
    },
    path(yOf) {
      const parts: string[] = []
      let isDrawing = false
      for (let column = 0; column < count; column += 1) {
        const read = readings[column]!
        if (read > 0) {
          const x = ((column + 0.5) / count) * width
          parts.push(`${isDrawing ? 'L' : 'M'}${x.toFixed(1)} ${yOf(sums[column]! / read).toFixed(1)}`)
        }
        isDrawing = read > 0
      }
      return parts.join('')
    },
  }
}
