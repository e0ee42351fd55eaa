/** What one bar of readings shows. */
export interface ReadingItem {
  readonly reading?: { readonly low: number; readonly value: number; readonly high: number }
  readonly normal?: { readonly low: number; readonly high: number }
  readonly measurements?: readonly { readonly value: number }[]
}

export interface ReadingScale {
  readonly min: number
  readonly max: number
}

/** One scale for several bars: the usual range, made wider by whatever lies outside it. */
export function readingScale(
  items: readonly ReadingItem[],
  usual: { readonly low: number; readonly high: number },
): ReadingScale {
  const values = items.flatMap(({ reading, normal, measurements = [] }) => [
    ...(reading ? [reading.low, reading.value, reading.high] : []),
    ...(normal ? [normal.low, normal.high] : []),
    ...measurements.map(({ value }) => value),
  ])
  return { min: Math.min(usual.low, ...values), max: Math.max(usual.high, ...values) }
}
