import type { ReadingPart, ReadingSet } from '../../contract/records/described-workout-records.ts'
import type { StepGroup } from '../../contract/records/workout-records.ts'
import { secondsOf } from '../../training/rides/seconds-of.ts'
import { type ComposedStep, easyPct, rampStep, rideable, steadyStep } from './composer-steps.ts'
import {
  hardPct,
  intervalWork,
  isHardSet,
  partsSeconds,
  partTopPct,
  rangeOf,
  setRepeatCount,
} from './described-set.ts'
import { type FlatDescription, longestSeconds, maxParts, type OrderEntry } from './flat-description.ts'

/** The described steps without warm-up and cool-down. Sets that alternate ride one part in each interval. */
export function specToSteps(flat: FlatDescription, alternating: ReadonlySet<number>): ComposedStep[] {
  const steps: ComposedStep[] = []
  let seconds = 0
  for (const step of describedSteps(flat, alternating)) {
    if (steps.length === maxParts || seconds >= longestSeconds) break
    steps.push(rideable(step))
    seconds += step.seconds
  }
  return steps
}

// one after another, so that nobody builds what will not be ridden
function* describedSteps(flat: FlatDescription, alternating: ReadonlySet<number>): Generator<ComposedStep> {
  const ridden = new Map<number, number>()
  for (const [place, entry] of flat.order.entries()) {
    if ('rest' in entry) {
      const rest = restSeconds(flat, place, entry)
      if (rest > 0) yield steadyStep(rest, easyPct, { id: 'sets', part: 'rest' })
      continue
    }
    const set = flat.sets[entry.set]!
    const count = set.count ?? 1
    const intervals = count * setRepeatCount(flat, set)
    const before = ridden.get(entry.set) ?? 0
    const groupOf = (part: string): StepGroup => ({ id: `set-${entry.set + 1}`, part })
    for (let index = 0; index < count; index += 1) {
      const interval = { set, place: before + index, isOneOfMany: intervals > 1, groupOf }
      yield* alternating.has(entry.set) ? turnSteps(interval) : intervalSteps(interval)
      if (index < count - 1 && (set.recoverySeconds ?? 0) > 0) {
        yield steadyStep(set.recoverySeconds!, set.recoveryPct ?? easyPct, groupOf('recovery'))
      }
    }
    ridden.set(entry.set, before + count)
  }
}

/** How long the rest between two sets lasts; 0 when they follow each other at once. */
function restSeconds(
  { sets, order }: FlatDescription,
  place: number,
  { rest, long }: Extract<OrderEntry, { rest: number | null }>,
): number {
  if (rest !== null) return rest
  const [before, after] = [order[place - 1], order[place + 1]].map((entry) =>
    entry && 'set' in entry ? sets[entry.set] : undefined,
  )
  const usual = restAfterSet(before)
  if (long) return usual + 180
  if (before && before === after && before.recoverySeconds !== null) return before.recoverySeconds
  return before && after && isHardSet(before) && isHardSet(after) ? usual : 0
}

function restAfterSet(set: ReadingSet | undefined): number {
  if (!set) return 240
  const work = intervalWork(set) * (set.recoverySeconds === null ? (set.count ?? 1) : 1)
  return Math.max(set.recoverySeconds ?? 0, work <= 180 ? 120 : work <= 360 ? 180 : 240)
}

type Interval = {
  readonly set: ReadingSet
  /** Its place among all intervals of the set in the workout. */
  readonly place: number
  readonly isOneOfMany: boolean
  readonly groupOf: (part: string) => StepGroup
}

function* turnSteps(interval: Interval): Generator<ComposedStep> {
  const { set, place, groupOf } = interval
  const turn = place % set.parts.length
  yield* partSteps(set.parts[turn]!, rangePoint(interval), groupOf(`part-${turn + 1}`))
}

function* intervalSteps(interval: Interval): Generator<ComposedStep> {
  const { set, groupOf } = interval
  const { opening, parts, intervalSeconds } = set
  const [part] = parts
  const range = part && parts.length === 1 ? rangeOf(part) : undefined
  if (set.steps !== null && range && intervalSeconds !== null) {
    yield* staircase(set, range, intervalSeconds, groupOf('part-1'))
    return
  }

  for (const part of opening) yield* partSteps(part, undefined, groupOf('opening'))
  const cycleSeconds = partsSeconds(parts)
  const openSeconds = (intervalSeconds ?? 0) - secondsOf(opening.map(lengthOf))
  const cycles = set.cycles ?? (cycleSeconds > 0 ? Math.max(1, Math.floor(openSeconds / cycleSeconds)) : 1)
  let left = openSeconds - cycles * cycleSeconds
  if (opening.length > 0 && left >= 10) {
    const steady = parts.filter((part) => !isRamp(part)).map((part) => part.pct ?? 0)
    const settled = steady.length > 0 ? Math.min(...steady) : 100
    yield rampStep(left, settled - 8, settled, groupOf('settle'))
  }
  const highest = parts.reduce((best, part) => (partTopPct(part) > partTopPct(best) ? part : best), parts[0]!)
  for (let cycle = 0; cycle < cycles; cycle += 1) {
    for (const [index, part] of parts.entries()) {
      const point = cycles > 1 ? cyclePoint(interval, cycle, part === highest) : rangePoint(interval)
      yield* partSteps(part, point, groupOf(`part-${index + 1}`))
    }
  }
  if (opening.length > 0) return
  // the start of one more cycle fills the interval
  for (const [index, part] of parts.entries()) {
    const seconds = part.seconds ?? 0
    const isCut = seconds > left
    if (left <= 0 || (isCut && (isRamp(part) || left < 30))) return
    yield* partSteps({ ...part, seconds: Math.min(seconds, left) }, undefined, groupOf(`part-${index + 1}`))
    left -= seconds
  }
}

const stepShares = {
  up: { startsHigh: false, turns: false },
  down: { startsHigh: true, turns: false },
  'down then up': { startsHigh: true, turns: true },
  'up then down': { startsHigh: false, turns: true },
} as const

/** An interval that steps through its range, there or there and back. */
function* staircase(
  { steps, stepSeconds }: ReadingSet,
  range: readonly [number, number],
  intervalSeconds: number,
  group: StepGroup,
): Generator<ComposedStep> {
  const [low, high] = [Math.min(...range), Math.max(...range)]
  const seconds = stepSeconds ?? 60
  const count = Math.max(2, Math.round(intervalSeconds / seconds))
  const { startsHigh, turns } = stepShares[steps ?? 'up']
  const there = turns && count > 2 ? Math.ceil(count / 2) : count
  for (let index = 0; index < count; index += 1) {
    const share = index < there ? index / Math.max(1, there - 1) : 1 - (index - there + 1) / (count - there)
    const pct = startsHigh ? high - (high - low) * share : low + (high - low) * share
    yield steadyStep(seconds, Math.round(pct), group)
  }
}

const longPieceSeconds = 330
const longPiecePoints = [1, 0, 1, 0.5]

/** One part, at a point of its range; a long hard one wanders through the range. */
function* partSteps(part: ReadingPart, point: number | undefined, group: StepGroup): Generator<ComposedStep> {
  const { seconds } = lengthOf(part)
  const pct = part.pct ?? 0
  const range = rangeOf(part)
  const at = (share: number) => Math.round(range![0] + (range![1] - range![0]) * share)
  if (isRamp(part)) {
    yield rampStep(seconds, pct, part.toPct ?? (range ? at(point ?? 0) : pct), group)
  } else if (range && range[1] >= hardPct && seconds >= 720) {
    const count = Math.max(2, Math.round(seconds / longPieceSeconds))
    const piece = Math.round(seconds / count)
    for (let index = 0; index < count; index += 1) {
      const length = index < count - 1 ? piece : seconds - piece * (count - 1)
      yield steadyStep(length, at(longPiecePoints[index % longPiecePoints.length]!), group)
    }
  } else {
    yield steadyStep(seconds, range && point !== undefined ? at(point) : pct, group)
  }
}

const intervalPoints = [0, 2 / 3, 1 / 3, 1]
const highestPoints = [0, 1, 1, 0]
const intervalScales = [2 / 3, 1, 1, 2 / 3]

function rangePoint({ place, isOneOfMany }: Interval): number | undefined {
  return isOneOfMany ? intervalPoints[place % intervalPoints.length] : undefined
}

function cyclePoint({ place, isOneOfMany }: Interval, cycle: number, isHighest: boolean): number {
  const point = isHighest ? highestPoints[cycle % highestPoints.length]! : cycle % 2
  return isOneOfMany ? point * intervalScales[place % intervalScales.length]! : point
}

function isRamp({ ramp, toPct, pct }: ReadingPart): boolean {
  return ramp || (toPct !== null && toPct !== pct)
}

function lengthOf(part: ReadingPart): { readonly seconds: number } {
  return { seconds: part.seconds ?? 0 }
}
