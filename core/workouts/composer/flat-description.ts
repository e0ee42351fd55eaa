import { clamp } from '../../base/statistics.ts'
import type {
  ReadingBlock,
  ReadingPart,
  ReadingSet,
  WorkoutReading,
} from '../../contract/records/described-workout-records.ts'
import { customWorkoutLimits, workoutLimits } from '../../contract/records/limits.ts'
import { rideablePct } from './composer-steps.ts'

/** One ride of a set, or the rest between two; a long rest may have no stated length. */
export type OrderEntry = { readonly set: number } | { readonly rest: number | null; readonly long: boolean }

/** A described workout without its nesting: its sets, and the order they are ridden in. */
export type FlatDescription = Pick<WorkoutReading, 'totalMinutes' | 'warmupSeconds' | 'cooldownSeconds'> & {
  readonly sets: readonly ReadingSet[]
  readonly order: readonly OrderEntry[]
}

/** Two hours of the shortest steps: a description may ask for billions of them in a few words. */
export const maxParts = 1440
export const longestSeconds = workoutLimits.seconds

export function flattenWorkoutSpec(reading: WorkoutReading): FlatDescription {
  const sets: ReadingSet[] = []
  const order: OrderEntry[] = []
  const places = new Map<ReadingSet, number>()

  const addSet = (set: ReadingSet) => {
    const place = places.get(set) ?? sets.push(soundSet(set)) - 1
    places.set(set, place)
    order.push({ set: place })
  }
  const addBlocks = (blocks: readonly ReadingBlock[]) => {
    for (const [index, block] of blocks.entries()) {
      const times = soundCount(block.repeat) ?? 1
      for (let time = 1; time <= times && order.length < maxParts; time += 1) {
        if (block.set) addSet(block.set)
        else addBlocks(block.blocks)
        if (time < times) order.push({ rest: soundRest(block.restBetweenSeconds), long: block.longRest })
      }
      if (index < blocks.length - 1) {
        order.push({ rest: soundRest(block.restAfterSeconds), long: block.longRest && times === 1 })
      }
    }
  }
  addBlocks(reading.blocks)

  const { totalMinutes, warmupSeconds, cooldownSeconds } = reading
  return {
    totalMinutes: totalMinutes !== null && totalMinutes > 0 ? totalMinutes : null,
    warmupSeconds: soundLength(warmupSeconds),
    cooldownSeconds: soundLength(cooldownSeconds),
    sets,
    order: withoutOuterRests(mergedRests(order)),
  }
}

function mergedRests(order: readonly OrderEntry[]): OrderEntry[] {
  const merged: OrderEntry[] = []
  for (const entry of order) {
    const last = merged.at(-1)
    if (last && 'rest' in last && 'rest' in entry) {
      const rest =
        last.rest === null || entry.rest === null
          ? (last.rest ?? entry.rest)
          : Math.max(last.rest, entry.rest)
      merged[merged.length - 1] = { rest, long: last.long || entry.long }
    } else merged.push(entry)
  }
  return merged
}

function withoutOuterRests(order: readonly OrderEntry[]): readonly OrderEntry[] {
  const isSet = (entry: OrderEntry) => 'set' in entry
  return order.slice(Math.max(0, order.findIndex(isSet)), order.findLastIndex(isSet) + 1)
}

function soundSet(set: ReadingSet): ReadingSet {
  return {
    ...set,
    count: soundCount(set.count),
    cycles: soundCount(set.cycles),
    intervalSeconds: soundLength(set.intervalSeconds),
    stepSeconds: soundLength(set.stepSeconds),
    recoverySeconds: soundRest(set.recoverySeconds),
    opening: set.opening.map(soundPart),
    parts: set.parts.map(soundPart),
  }
}

function soundPart(part: ReadingPart): ReadingPart {
  const { seconds, pct, toPct, pctLow, pctHigh } = part
  return {
    ...part,
    seconds: soundLength(seconds),
    pct: soundPct(pct),
    toPct: soundPct(toPct),
    pctLow: soundPct(pctLow),
    pctHigh: soundPct(pctHigh),
  }
}

/** What is told of a workout is what can be built. */
function soundPct(pct: number | null): number | null {
  return pct === null ? null : rideablePct(pct)
}

function soundCount(count: number | null): number | null {
  return count === null || !(count > 0) ? null : clamp(Math.round(count), 1, maxParts)
}

function soundLength(seconds: number | null): number | null {
  return seconds === null || !(seconds > 0)
    ? null
    : clamp(seconds, customWorkoutLimits.minStepSeconds, longestSeconds)
}

/** Here nothing is an answer: no rest. */
function soundRest(seconds: number | null): number | null {
  return seconds === 0 ? 0 : soundLength(seconds)
}
