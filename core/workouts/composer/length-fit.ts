import type { ReadingSet } from '../../contract/records/described-workout-records.ts'
import { secondsOf } from '../../training/rides/seconds-of.ts'
import type { OptionOf, ShorterOption } from './compose-questions.ts'
import { type ComposedStep, rideableSeconds } from './composer-steps.ts'
import { intervalWork, isHardSet, partsSeconds, specSetSeconds } from './described-set.ts'
import type { FlatDescription, OrderEntry } from './flat-description.ts'
import { hardTimeOf } from './hard-time.ts'

export const longestWorkoutSeconds = 7200
const lengthStepSeconds = 300

/** A way to a shorter workout, and the description that it leads to. */
type LengthFit = { readonly option: OptionOf<'shorter'>; readonly flat: FlatDescription }

/** Builds the workout that a description leads to; `work` is without its warm-up and cool-down. */
export type BuildSteps = (flat: FlatDescription) => {
  readonly work: readonly ComposedStep[]
  readonly steps: readonly ComposedStep[]
}

/** Tells the whole length of a description that is short enough. */
type Fits = (flat: FlatDescription) => number | undefined

/** The longest version of each kind that is no longer than two hours, and no harder than the limit. */
export function lengthFitOptions(
  flat: FlatDescription,
  build: BuildSteps,
  hardLimitSeconds = Number.POSITIVE_INFINITY,
): readonly LengthFit[] {
  const fits: Fits = (candidate) => {
    const { work, steps } = build(candidate)
    if (hardTimeOf(work).seconds > hardLimitSeconds) return undefined
    const total = secondsOf(steps)
    return total <= longestWorkoutSeconds ? total : undefined
  }
  const ridden = flat.order.flatMap((entry) => ('set' in entry ? [flat.sets[entry.set]!] : []))
  const hard = ridden.filter(isHardSet)
  const fitting =
    hard.length < 2 ? setFitOptions(flat, fits) : setsFitOptions(flat, fits, ridden.length, hard[0]!)
  if (fitting.length > 0) return fitting
  // neither fewer nor shorter will do: both at once
  const narrower = narrowed(flat, ridden.length)
  return narrower ? lengthFitOptions(narrower, build, hardLimitSeconds) : []
}

/** A share of every hard set, or only the first sets. */
function setsFitOptions(
  flat: FlatDescription,
  fits: Fits,
  sets: number,
  firstHard: ReadingSet,
): readonly LengthFit[] {
  const scaled = largestFit(fits, 2, 9, (tenths) => {
    const fraction = tenths / 10
    const first = scaledSet(firstHard, fraction)
    const seconds = (first.count ?? 1) * intervalWork(first)
    return { value: `scale:${fraction}`, fields: { fraction, seconds }, flat: scaleHardSets(flat, fraction) }
  })
  const fewer = largestFit(fits, 1, sets - 1, (count) => ({
    value: `sets:${count}`,
    fields: { count, of: sets },
    flat: { ...flat, order: firstSets(flat.order, count) },
  }))
  return [scaled, fewer].filter((fit) => fit !== undefined)
}

function narrowed(flat: FlatDescription, sets: number): FlatDescription | undefined {
  if (sets > 1) return { ...flat, order: firstSets(flat.order, 1) }
  const isRepeated = flat.sets.some((set) => (set.count ?? 1) > 1)
  return isRepeated ? { ...flat, sets: flat.sets.map((set) => ({ ...set, count: 1 })) } : undefined
}

/** Fewer or shorter intervals in the longest set. */
function setFitOptions(flat: FlatDescription, fits: Fits): readonly LengthFit[] {
  const set = flat.sets.reduce((best, other) => (specSetSeconds(other) > specSetSeconds(best) ? other : best))
  const place = flat.sets.indexOf(set)
  const count = set.count ?? 1
  const seconds = intervalWork(set)
  const withSet = (changed: ReadingSet) => ({ ...flat, sets: flat.sets.with(place, changed) })
  const fewer = largestFit(fits, 1, count - 1, (fitting) => ({
    value: `count:${fitting}`,
    fields: { count: fitting, seconds },
    flat: withSet({ ...set, count: fitting }),
  }))
  const shorter = largestFit(fits, 1, Math.floor(seconds / lengthStepSeconds) - 1, (steps) => ({
    value: `length:${steps * lengthStepSeconds}`,
    fields: { count, seconds: steps * lengthStepSeconds },
    flat: withSet(setIntervalSeconds(set, steps * lengthStepSeconds)),
  }))
  return [fewer, shorter].filter((fit) => fit !== undefined)
}

type Version = {
  readonly value: string
  readonly fields: DistributedOmit<ShorterOption, 'totalSeconds'>
  readonly flat: FlatDescription
}
type DistributedOmit<T, Key extends PropertyKey> = T extends unknown ? Omit<T, Key> : never

/** Halves its way to it, because a stated count may be far from what fits. */
function largestFit(
  fits: Fits,
  smallest: number,
  largest: number,
  versionOf: (size: number) => Version,
): LengthFit | undefined {
  let best: LengthFit | undefined
  let [low, high] = [smallest, largest]
  while (low <= high) {
    const middle = Math.floor((low + high) / 2)
    const { value, fields, flat } = versionOf(middle)
    const totalSeconds = fits(flat)
    if (totalSeconds === undefined) high = middle - 1
    else {
      best = { option: { value, totalSeconds, ...fields }, flat }
      low = middle + 1
    }
  }
  return best
}

/** The order up to its n-th set. */
function firstSets(order: readonly OrderEntry[], count: number): readonly OrderEntry[] {
  let sets = 0
  const end = order.findIndex((entry) => {
    if ('set' in entry) sets += 1
    return sets === count
  })
  return order.slice(0, end + 1)
}

function scaleHardSets(flat: FlatDescription, fraction: number): FlatDescription {
  return { ...flat, sets: flat.sets.map((set) => (isHardSet(set) ? scaledSet(set, fraction) : set)) }
}

function scaledSet(set: ReadingSet, fraction: number): ReadingSet {
  const { count, cycles } = set
  if (cycles !== null && cycles > 1) {
    return { ...set, cycles: Math.max(1, Math.floor(cycles * fraction)), intervalSeconds: null }
  }
  if (count !== null && count > 1) return { ...set, count: Math.max(1, Math.round(count * fraction)) }
  return setIntervalSeconds(set, Math.max(60, Math.round((intervalWork(set) * fraction) / 60) * 60))
}

function setIntervalSeconds(set: ReadingSet, seconds: number): ReadingSet {
  const { intervalSeconds, parts } = set
  // a part that lasts the whole interval changes with it
  const lastsWhole = parts.every((part) => part.seconds === intervalSeconds)
  if (intervalSeconds !== null && !lastsWhole) return { ...set, intervalSeconds: seconds }
  const scale =
    seconds / (lastsWhole ? (intervalSeconds ?? seconds) : partsSeconds(parts) * (set.cycles ?? 1))
  const scaled = parts.map((part) => ({
    ...part,
    seconds: rideableSeconds(Math.round(((part.seconds ?? 0) * scale) / 5) * 5),
  }))
  return { ...set, intervalSeconds: intervalSeconds === null ? null : seconds, parts: scaled }
}
