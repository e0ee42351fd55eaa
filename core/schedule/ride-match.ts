import type { Day } from '../base/days.ts'

export interface RideRating {
  readonly day: Day
  /** How much harder it felt than the rider's other rides of its kind, in steps of the rating. */
  readonly harderThanUsual: number
}

const kindMinRides = 3
const pairsToCorrelate = 60
const baseWeight = 0.1

export function rateRides(
  rides: readonly { readonly day: Day; readonly rpe: number; readonly kind: number | undefined }[],
): RideRating[] {
  const sums = new Map<number | undefined, { total: number; count: number }>()
  let total = 0
  for (const { rpe, kind } of rides) {
    const sum = sums.get(kind) ?? { total: 0, count: 0 }
    sums.set(kind, { total: sum.total + rpe, count: sum.count + 1 })
    total += rpe
  }
  return rides.map(({ day, rpe, kind }) => {
    const sum = sums.get(kind)!
    const usual = sum.count >= kindMinRides ? sum.total / sum.count : total / rides.length
    return { day, harderThanUsual: rpe - usual }
  })
}

interface NightDifference<Tracker> {
  readonly tracker: Tracker
  /** From the tracker's usual; absent when its night does not count. */
  readonly difference: number | undefined
}

/**
 * How well each tracker's nights foretold how hard the next ride felt, from the rides before a day. The days
 * are walked in order, so that each ride joins the rankings once.
 */
export function rideMatchWeights<Tracker extends string, Measure extends string>(
  ratedRides: readonly RideRating[],
  days: readonly Day[],
  measures: readonly Measure[],
  differencesOn: (measure: Measure, day: Day) => readonly NightDifference<Tracker>[],
): (day: Day, measure: Measure) => (tracker: Tracker) => number | undefined {
  const rides = [...ratedRides].sort((a, b) => (a.day < b.day ? -1 : a.day > b.day ? 1 : 0))
  const feltOn = new Map(rides.map((ride) => [ride.day, ride.harderThanUsual]))
  const rankings = new Map<string, ReturnType<typeof pairRanking>>()
  const weights = new Map<Day, ReadonlyMap<string, number>>()

  let next = 0
  let current: ReadonlyMap<string, number> = new Map()
  for (const day of [...new Set(days)].sort()) {
    const from = next
    for (; next < rides.length && rides[next]!.day < day; next += 1) {
      const rideDay = rides[next]!.day
      for (const measure of measures) {
        for (const { tracker, difference } of differencesOn(measure, rideDay)) {
          if (difference === undefined) continue
          const key = `${measure} ${tracker}`
          const ranking = rankings.get(key) ?? pairRanking()
          rankings.set(key, ranking)
          // less variability and less sleep are the tiring direction, as are a faster heart and breath
          const tiring = measure === 'hrv' || measure === 'asleep' ? -difference : difference
          ranking.add(tiring, feltOn.get(rideDay)!)
        }
      }
    }
    if (next > from) {
      current = new Map(
        [...rankings].flatMap(([key, ranking]) =>
          ranking.size() >= pairsToCorrelate
            ? [[key, Math.max(0, ranking.correlation()) + baseWeight] as const]
            : [],
        ),
      )
    }
    weights.set(day, current)
  }
  return (day, measure) => (tracker) => weights.get(day)?.get(`${measure} ${tracker}`)
}

/** Spearman's rank correlation over pairs that keep coming. */
function pairRanking() {
  const columns = [sortedColumn(), sortedColumn()] as const
  return {
    size: () => columns[0].size(),
    add(x: number, y: number) {
      columns[0].add(x)
      columns[1].add(y)
    },
    correlation(): number {
      const [x, y] = [columns[0].ranks(), columns[1].ranks()]
      if (x.length < 2) return 0
      const mean = (x.length - 1) / 2
      let [products, squaresX, squaresY] = [0, 0, 0]
      for (let index = 0; index < x.length; index += 1) {
        const [dx, dy] = [x[index]! - mean, y[index]! - mean]
        products += dx * dy
        squaresX += dx * dx
        squaresY += dy * dy
      }
      return squaresX === 0 || squaresY === 0 ? 0 : products / Math.sqrt(squaresX * squaresY)
    },
  }
}

function sortedColumn() {
  const values: number[] = []
  /** Positions in `values`, by ascending value. */
  const order: number[] = []
  return {
    size: () => values.length,
    add(value: number) {
      let low = 0
      let high = order.length
      while (low < high) {
        const middle = (low + high) >> 1
        if (values[order[middle]!]! <= value) low = middle + 1
        else high = middle
      }
      order.splice(low, 0, values.length)
      values.push(value)
    },
    /** Equal values share the mean of their ranks. */
    ranks(): Float64Array {
      const ranks = new Float64Array(values.length)
      for (let start = 0; start < order.length; ) {
        let end = start
        while (end + 1 < order.length && values[order[end + 1]!] === values[order[start]!]) end += 1
        for (let index = start; index <= end; index += 1) ranks[order[index]!] = (start + end) / 2
        start = end + 1
      }
      return ranks
    },
  }
}
