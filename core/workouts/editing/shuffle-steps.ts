import { clamp, sumOfValues } from '../../base/statistics.ts'
import type { WorkoutStep } from '../../contract/records/workout-records.ts'
import { secondsOf } from '../../training/rides/seconds-of.ts'
import { stepMeanPct, stepPcts, stepPeakPct } from '../../training/workouts/workout-targets.ts'
import { type PowerZoneNumber, powerZones, zoneOfPct } from '../../training/zones.ts'
import { seededRandom } from '../seeded-random.ts'
import { pctLimitsOf, shiftStepIntensity } from './draft-intensity.ts'
import { editorLimits } from './editor-limits.ts'
import { type DraftCue, placeAt, selectedIndices, selectedRun, type WorkoutDraft } from './workout-draft.ts'

export const shuffleLimits = { minCount: 2, maxCount: 20, minSpreadPct: 2, maxSpreadPct: 100 } as const

export type ShuffleSettings = {
  readonly count: number
  readonly seed: number
  readonly lengthSeed?: number
  /** 0 for equal lengths, up to 1. */
  readonly lengthSpread: number
  readonly targetSpreadPct: number
  readonly keepInZone: boolean
}

const { minStepSeconds, maxPct, secondsSnap } = editorLimits
const lengthSpreadFactor = 1.6

/** Cuts a run of steps into random ones around its course: the same ones for the same seeds. */
export function shuffleSteps(
  draft: WorkoutDraft,
  selection: readonly number[],
  settings: ShuffleSettings,
): { readonly draft: WorkoutDraft; readonly made: readonly number[] } {
  const run = selectedRun(draft, selection)
  const count = Math.round(settings.count)
  if (!run || count < shuffleLimits.minCount || count > maxShuffleCount(draft, run))
    return { draft, made: [] }
  const first = run[0]!
  const source = draft.steps.slice(first, first + run.length)

  const { seed, lengthSeed = (seed ^ 0x9e3779b9) >>> 0 } = settings
  const random = seededRandom(seed)
  const spread = clamp(settings.lengthSpread, 0, 1)
  const lengths = randomLengths(secondsOf(source), count, spread, seededRandom(lengthSeed))
  let start = 0
  const pieces = lengths.map((seconds) => {
    const piece = randomPiece(source, start + seconds / 2, seconds, settings, random)
    start += seconds
    return piece
  })
  return {
    draft: {
      steps: draft.steps.toSpliced(first, run.length, ...pieces),
      cues: draft.cues.map((cue) => movedCue(cue, first, source, pieces)),
    },
    made: pieces.map((_, index) => first + index),
  }
}

export function maxShuffleCount(draft: WorkoutDraft, run: readonly number[]): number {
  const steps = selectedIndices(draft, run).map((index) => draft.steps[index]!)
  return Math.min(shuffleLimits.maxCount, Math.floor(secondsOf(steps) / minStepSeconds))
}

/** The one power zone that the whole run stays in, if there is one. */
export function runZone(draft: WorkoutDraft, run: readonly number[]): PowerZoneNumber | undefined {
  const zones = selectedIndices(draft, run).flatMap((index) => {
    const pcts = stepPcts(draft.steps[index]!)
    return pcts.length === 0 ? [undefined] : pcts.map(zoneOfPct)
  })
  return zones.every((zone) => zone === zones[0]) ? zones[0] : undefined
}

/** How far the run's peak can rise before it leaves its zone. */
export function shuffleSpread(draft: WorkoutDraft, run: readonly number[]): number | undefined {
  const peaks = selectedIndices(draft, run).flatMap((index) => stepPeakPct(draft.steps[index]!) ?? [])
  if (peaks.length === 0) return undefined
  const highest = Math.max(...peaks)
  const { minSpreadPct, maxSpreadPct } = shuffleLimits
  return clamp(Math.floor(highestInZone(highest) - highest), minSpreadPct, maxSpreadPct)
}

function randomLengths(total: number, count: number, spread: number, random: () => number): number[] {
  const weights = Array.from({ length: count }, () =>
    Math.exp(spread * lengthSpreadFactor * (2 * random() - 1)),
  )
  const weight = sumOfValues(weights)
  const units = Math.floor((total - minStepSeconds * count) / secondsSnap)
  const shares = weights.map((own) => (units * own) / weight)
  const whole = shares.map(Math.floor)
  const unassigned = units - sumOfValues(whole)
  const byFraction = shares
    .map((share, index) => ({ index, fraction: share - Math.floor(share) }))
    .sort((a, b) => b.fraction - a.fraction || a.index - b.index)
  for (const { index } of byFraction.slice(0, unassigned)) whole[index]! += 1
  const lengths = whole.map((own) => minStepSeconds + secondsSnap * own)
  lengths[count - 1]! += total - sumOfValues(lengths)
  return lengths
}

function randomPiece(
  source: readonly WorkoutStep[],
  middle: number,
  seconds: number,
  settings: ShuffleSettings,
  random: () => number,
): WorkoutStep {
  const { step, pct } = targetAtSecond(source, middle)
  if (pct === undefined || step.kind === 'free') return { kind: 'free', seconds }
  const target = randomTarget(pct, step, settings, random)
  if (step.kind === 'heart') return shiftStepIntensity({ ...step, seconds }, target - step.planPct)
  const cadence = step.cadenceRpm === undefined ? {} : { cadenceRpm: step.cadenceRpm }
  return { kind: 'steady', seconds, pct: target, ...cadence }
}

function targetAtSecond(steps: readonly WorkoutStep[], second: number) {
  const { index, start } = placeAt(steps, second)!
  const step = steps[index]!
  if (step.kind !== 'ramp') return { step, pct: stepMeanPct(step) }
  const share = clamp((second - start) / step.seconds, 0, 1)
  return { step, pct: step.fromPct + (step.toPct - step.fromPct) * share }
}

function randomTarget(
  pct: number,
  step: WorkoutStep,
  { targetSpreadPct, keepInZone }: ShuffleSettings,
  random: () => number,
): number {
  const limits = pctLimitsOf(step)
  const lowest = keepInZone ? Math.max(limits.min, powerZones[zoneOfPct(pct) - 1]!.minPct) : limits.min
  const highest = keepInZone ? Math.min(limits.max, highestInZone(pct)) : limits.max
  const low = Math.max(lowest, pct - targetSpreadPct)
  const high = Math.min(highest, pct + targetSpreadPct)
  // without a choice no number is drawn, or every later step would change
  if (high <= low) return Math.round(clamp(pct, lowest, highest))
  return Math.round(low + random() * (high - low))
}

function highestInZone(pct: number): number {
  const { maxPct: bound } = powerZones[zoneOfPct(pct) - 1]!
  return Number.isFinite(bound) ? bound - 1 : maxPct
}

function movedCue(
  cue: DraftCue,
  first: number,
  source: readonly WorkoutStep[],
  pieces: readonly WorkoutStep[],
): DraftCue {
  if (cue.stepIndex < first) return cue
  const place = cue.stepIndex - first
  if (place >= source.length) return { ...cue, stepIndex: cue.stepIndex + pieces.length - source.length }
  const second = secondsOf(source.slice(0, place)) + cue.offsetSeconds
  const { index, start } = placeAt(pieces, second)!
  return { ...cue, stepIndex: first + index, offsetSeconds: second - start }
}
