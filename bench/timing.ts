type Work = () => unknown
type Timed = () => Promise<number>

export interface Compared {
  readonly value: { readonly ms: number }
  readonly floor: { readonly ms: number }
}

/** Times the two in turn, so that whatever else the machine does weighs on both alike. */
export function compare(runs: number, work: Work, floor: Work): Promise<Compared> {
  return compareTimes(
    runs,
    () => timeOf(work),
    () => timeOf(floor),
  )
}

/** The same for what tells its own time, in milliseconds. */
export async function compareTimes(runs: number, work: Timed, floor: Timed): Promise<Compared> {
  const times: { readonly value: number; readonly floor: number }[] = []
  for (let run = 0; run <= runs; run += 1) {
    times.push({ floor: await floor(), value: await work() })
  }
  // the first run warms up
  const measured = times.slice(1)
  return {
    value: { ms: median(measured.map(({ value }) => value)) },
    floor: { ms: median(measured.map(({ floor }) => floor)) },
  }
}

export async function timeOf(work: Work): Promise<number> {
  // nobody pays for what others left lying about
  globalThis.gc?.({ type: 'minor' })
  const startedAt = performance.now()
  await work()
  return performance.now() - startedAt
}

export function median(values: readonly number[]): number {
  const sorted = values.toSorted((a, b) => a - b)
  return sorted[Math.floor(sorted.length / 2)] ?? Number.NaN
}
