/** The best mean over `windowSeconds` in a row, missing seconds counting as 0. */
export function bestAverage(
  perSecond: readonly (number | undefined)[],
  windowSeconds: number,
): number | undefined {
  if (!Number.isInteger(windowSeconds) || windowSeconds <= 0 || perSecond.length < windowSeconds)
    return undefined
  if (!perSecond.some((value) => value !== undefined)) return undefined
  let sum = 0
  let best = Number.NEGATIVE_INFINITY
  perSecond.forEach((value, second) => {
    sum += value ?? 0
    if (second >= windowSeconds) sum -= perSecond[second - windowSeconds] ?? 0
    if (second >= windowSeconds - 1) best = Math.max(best, sum)
  })
  return Math.round(best / windowSeconds)
}
