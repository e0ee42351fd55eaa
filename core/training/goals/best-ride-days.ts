interface Weekday {
  /** Monday 0 to Sunday 6. */
  readonly weekday: number
}

/**
 * The days to ride so many times a week on, in the order of the week: the best ones, and of those that are as good as
 * each other the ones that leave the most even rest between rides.
 */
export function bestRideDays<D extends Weekday>(
  days: readonly D[],
  count: number,
  bestFirst: (a: D, b: D) => number,
): number[] {
  const taken = days.toSorted(bestFirst).slice(0, count)
  const last = taken.at(-1)
  if (!last) return []
  const weekdaysThat = (isWanted: (order: number) => boolean) =>
    days.filter((day) => isWanted(bestFirst(day, last))).map(({ weekday }) => weekday)
  const sure = weekdaysThat((order) => order < 0)
  const equal = weekdaysThat((order) => order === 0).sort((a, b) => a - b)
  const [best = sure] = combinations(equal, taken.length - sure.length)
    .map((rest) => [...sure, ...rest].sort((a, b) => a - b))
    .sort((a, b) => crowdingOf(a) - crowdingOf(b) || Number(joinsHardRides(a)) - Number(joinsHardRides(b)))
  return best
}

/** Those with the first items come first. */
function combinations(items: readonly number[], size: number): number[][] {
  if (size === 0) return [[]]
  return items.flatMap((item, index) =>
    combinations(items.slice(index + 1), size - 1).map((rest) => [item, ...rest]),
  )
}

/** What two rides so many days apart take from each other’s rest. The week goes round: six days apart are one. */
const crowding = [0, 36, 9, 4, 4, 9, 36]

/** Plans of three rides a week begin it with two hard ones; in those of more an easy one stands between them. */
function joinsHardRides([first = 0, second = 0, ...rest]: readonly number[]): boolean {
  return rest.length === 1 && second - first === 1
}

function crowdingOf(weekdays: readonly number[]): number {
  return combinations(weekdays, 2).reduce((sum, [a = 0, b = 0]) => sum + crowding[Math.abs(a - b)]!, 0)
}
