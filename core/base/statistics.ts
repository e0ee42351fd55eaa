/** Working out a power takes longer than the rounding. */
const scales = [1, 10, 100, 1000, 10_000, 100_000] as const

/** Halves round up, toward positive infinity: -2.5 gives -2. */
export function roundTo(value: number, decimals: number): number {
  const scale = scales[decimals] ?? 10 ** decimals
  return Math.round(value * scale) / scale
}

/** Asked for at every second of a ride, where `** 4` takes many times as long. */
export function fourthPower(value: number): number {
  const square = value * value
  return square * square
}

export function clamp(value: number, low: number, high: number): number {
  return Math.min(Math.max(value, low), high)
}

export function sumOfValues(values: readonly number[]): number {
  return values.reduce((sum, value) => sum + value, 0)
}

/** Not a number for an empty list, as the median is. */
export function meanOfValues(values: readonly number[]): number {
  return sumOfValues(values) / values.length
}

export function standardDeviation(values: readonly number[]): number {
  const mean = meanOfValues(values)
  return Math.sqrt(meanOfValues(values.map((value) => (value - mean) ** 2)))
}

export function medianOfValues(values: readonly number[]): number {
  return quantile(values, 0.5)
}

/** With straight lines between neighbours; not a number for an empty list. */
export function quantile(values: readonly number[], share: number): number {
  return quantileOfSorted(
    values.toSorted((a, b) => a - b),
    share,
  )
}

export function quantileOfSorted(sorted: readonly number[], share: number): number {
  const position = (sorted.length - 1) * share
  const below = sorted[Math.floor(position)] ?? Number.NaN
  const above = sorted[Math.ceil(position)] ?? Number.NaN
  return below + (above - below) * (position - Math.floor(position))
}

/** The mean of the readings that are there; nothing when none is. */
export function meanOfPresent<Item>(
  items: readonly Item[],
  readingOf: (item: Item) => number | undefined,
): number | undefined {
  let sum = 0
  let count = 0
  for (const item of items) {
    const reading = readingOf(item)
    if (reading === undefined) continue
    sum += reading
    count += 1
  }
  return count === 0 ? undefined : sum / count
}

/** The highest reading, however many there are. */
export function maxOfPresent<Item>(
  items: readonly Item[],
  readingOf: (item: Item) => number | undefined,
): number | undefined {
  let max: number | undefined
  for (const item of items) {
    const reading = readingOf(item)
    if (reading !== undefined && (max === undefined || reading > max)) max = reading
  }
  return max
}
