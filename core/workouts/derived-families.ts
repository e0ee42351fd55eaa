import { isSameData } from '../base/same-data.ts'
import { oneTo } from './family-blocks.ts'
import type { Range, WorkoutFamily } from './workout-family.ts'

/**
 * A family with fewer rungs: at each rung of `pairAt` (1 is the first) it and the next become one,
 * which rides the harder of the two at every other length.
 */
export function splitRungs<Rung>(
  family: WorkoutFamily<Rung>,
  pairAt: readonly number[],
): WorkoutFamily<number> {
  const pairs: { readonly lower: Rung; readonly higher?: Rung }[] = []
  for (let index = 0; index < family.rungs.length; index += 1) {
    const pair = pairAt.includes(index + 1) ? family.rungs.slice(index, index + 2) : [family.rungs[index]!]
    pairs.push({ lower: pair[0]!, ...(pair.length > 1 ? { higher: pair[1]! } : {}) })
    index += pair.length - 1
  }
  const choice = (pairIndex: number, minutes: number): Rung => {
    const { lower, higher } = pairs[pairIndex]!
    return higher !== undefined && family.durations.indexOf(minutes) % 2 === 1 ? higher : lower
  }
  return {
    ...family,
    rungs: pairs.map((_, index) => index),
    main: (index, seconds, minutes) => family.main(choice(index, minutes), seconds, minutes),
    prescription: (index, minutes) => family.prescription(choice(index, minutes), minutes),
    acts: (index, minutes) => family.acts?.(choice(index, minutes), minutes) ?? [],
  }
}

const mustAgree = ['warmup', 'cooldown', 'durations', 'fillPct', 'fill'] as const

/** One family out of two that rides `a` at every other length and `b` at the rest, while both have rungs. */
export function mergeFamilies<A, B>(
  head: Pick<WorkoutFamily, 'id' | 'key' | 'name' | 'summary' | 'profileId'>,
  a: WorkoutFamily<A>,
  b: WorkoutFamily<B>,
): WorkoutFamily<number> {
  for (const field of mustAgree) {
    if (!isSameData(a[field], b[field])) {
      throw new Error(`${a.key} and ${b.key} differ in ${field}`)
    }
  }
  const ridden = (index: number, minutes: number) =>
    index >= b.rungs.length || (index < a.rungs.length && a.durations.indexOf(minutes) % 2 === 0)
      ? rungOf(a, index)
      : rungOf(b, index)
  const workRest = unionRange(a.bounds.workRest, b.bounds.workRest)
  const cadence = unionRange(a.bounds.cadence, b.bounds.cadence)
  return {
    ...head,
    zoneIds: union(a.zoneIds, b.zoneIds),
    warmup: a.warmup,
    cooldown: a.cooldown,
    durations: a.durations,
    fillPct: a.fillPct,
    ...(a.fill ? { fill: a.fill } : {}),
    bounds: {
      workPct: unionRange(a.bounds.workPct, b.bounds.workPct) ?? a.bounds.workPct,
      ...(workRest ? { workRest } : {}),
      ...(cadence ? { cadence } : {}),
    },
    ...(a.progression || b.progression ? { progression: 'work' } : {}),
    sources: union(a.sources, b.sources),
    rungs: oneTo(Math.max(a.rungs.length, b.rungs.length)).map((rung) => rung - 1),
    main: (index, seconds, minutes) => ridden(index, minutes).main(seconds, minutes),
    prescription: (index, minutes) => ridden(index, minutes).prescription(minutes),
    acts: (index, minutes) => ridden(index, minutes).acts(minutes),
    parts: [a, b],
  }
}

function rungOf<Rung>(family: WorkoutFamily<Rung>, index: number) {
  const rung = family.rungs[index]!
  return {
    main: (seconds: number, minutes: number) => family.main(rung, seconds, minutes),
    prescription: (minutes: number) => family.prescription(rung, minutes),
    acts: (minutes: number) => family.acts?.(rung, minutes) ?? [],
  }
}

function unionRange(x: Range | undefined, y: Range | undefined): Range | undefined {
  return x && y ? [Math.min(x[0], y[0]), Math.max(x[1], y[1])] : (x ?? y)
}

function union(first: readonly string[], second: readonly string[]): readonly string[] {
  return [...new Set([...first, ...second])]
}
