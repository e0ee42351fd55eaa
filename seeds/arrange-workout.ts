import { clamp } from '#core/base/statistics.ts'
import type { WorkoutStep, WorkoutText } from '#core/contract/records/workout-records.ts'
import { secondsOf } from '#core/training/rides/seconds-of.ts'
import { mergeAdjacentSteps } from '#core/training/workouts/step-merging.ts'
import { workoutMetrics } from '#core/training/workouts/workout-metrics.ts'
import { plannedSecondsOf } from '#core/training/workouts/workout-targets.ts'
import { catalogZoneOf } from '#core/workouts/catalog-zones.ts'
import { makeBlock } from '#core/workouts/family-blocks.ts'
import type { ActOption, WorkoutBlock, WorkoutFamily } from '#core/workouts/workout-family.ts'
import { coolDowns, warmUps } from './warm-ups.ts'
import { actCues, easyFromHereCue, mainCues } from './workout-cues.ts'

export type ArrangedWorkout = {
  readonly steps: readonly WorkoutStep[]
  readonly texts: readonly WorkoutText[]
  /** The work in words: the main set's, and the act's when there is one. */
  readonly prescriptions: readonly string[]
  readonly load: number
}

/**
 * A family's main set at one rung inside a whole ride of that length, or nothing when it doesn't fit.
 * Work beside the main set never makes the ride harder than `maxLoad`, the load of the next rung up.
 */
export function arrangeWorkout(
  family: WorkoutFamily,
  rungNumber: number,
  minutes: number,
  maxLoad: number,
): ArrangedWorkout | undefined {
  const rung = family.rungs[rungNumber - 1]
  const { ease, prime } = warmUps[family.warmup]
  const coolDown = coolDowns[family.cooldown]
  const openSeconds = minutes * 60 - plannedSecondsOf([...ease, ...prime, ...coolDown])
  const main = family.main(rung, openSeconds, minutes)
  if (!main || secondsOf(main) > openSeconds) return undefined

  const freeSeconds = openSeconds - secondsOf(main)
  const spareSeconds = freeSeconds - longerWarmUpSeconds
  const rideWith = (act?: ActOption) => {
    const work = [...main, ...(act?.blocks ?? [])]
    const leftSeconds = openSeconds - secondsOf(work)
    const leadSeconds = leadOf(leftSeconds)
    const lead = [...ease, ...fill(family, leadSeconds), ...prime]
    const steps = [...lead, ...stepsOf(work), ...fill(family, leftSeconds - leadSeconds), ...coolDown]
    return { work, workStart: plannedSecondsOf(lead), steps }
  }
  const acts = (family.acts?.(rung, minutes) ?? []).map((act) =>
    act(spareSeconds).filter((option) => isOnRung(option, main, freeSeconds)),
  )
  const act = bestAct(acts, spareSeconds, (option) => {
    const { steps } = rideWith(option)
    const metrics = workoutMetrics(steps)
    const zone = catalogZoneOf({ dominantZone: metrics.dominantZone, steps })
    return (
      metrics.load <= maxLoad && metrics.effort <= highestEffort(minutes) && family.zoneIds.includes(zone.id)
    )
  })

  const { work, workStart, steps } = rideWith(act)
  const words = family.prescription(rung, minutes)
  return {
    steps: mergeAdjacentSteps(steps).steps,
    texts: [
      ...mainCues(family, words, main, workStart),
      ...(act ? actCues(act, workStart + secondsOf(main)) : []),
      ...easyFromHereCue(work, workStart),
    ],
    prescriptions: [words, ...(act ? [act.prescription] : [])],
    load: workoutMetrics(steps).load,
  }
}

/** A full workout makes do with a short warm-up; one with time left first makes it longer, then adds work. */
const longerWarmUpSeconds = 240

/** An act that leaves no more than this uses the time well, and the first of those is the family's best. */
const fairlyFullSeconds = 900

function bestAct(
  acts: readonly (readonly ActOption[])[],
  spareSeconds: number,
  isFine: (option: ActOption) => boolean,
): ActOption | undefined {
  const left = (option: ActOption) => spareSeconds - secondsOf(option.blocks)
  let best: ActOption | undefined
  for (const options of acts) {
    const largest = options.find(isFine)
    if (!largest) continue
    if (left(largest) <= fairlyFullSeconds) return largest
    if (!best || left(largest) < left(best)) best = largest
  }
  return best
}

const actCostShare = 0.6

/** A longer ride stays on its rung: more work may add only so much to what the ride costs without it. */
function isOnRung(option: ActOption, main: readonly WorkoutBlock[], freeSeconds: number): boolean {
  const plainCost = costOf(main) + costOf([makeBlock('endurance', freeSeconds, 60)])
  return costOf(option.blocks) <= actCostShare * plainCost
}

function costOf(blocks: readonly WorkoutBlock[]): number {
  return blocks.reduce((sum, block) => sum + block.seconds * (block.pct / 100) ** 4, 0)
}

/** Nobody is asked to add more work than a strong rider can hold for that long. */
function highestEffort(minutes: number): number {
  return 1 - 0.05 * (minutes / 60)
}

/** A short rest of time all goes before the work, a long one mostly after it. */
function leadOf(leftSeconds: number): number {
  if (leftSeconds <= 480) return leftSeconds
  return clamp(Math.round(leftSeconds / 3 / 300) * 300, 300, 1200)
}

function fill(family: WorkoutFamily, seconds: number): WorkoutStep[] {
  return seconds > 0 ? [{ kind: 'steady', seconds, pct: family.fillPct }] : []
}

function stepsOf(blocks: readonly WorkoutBlock[]): WorkoutStep[] {
  return blocks.map(({ seconds, pct, cadenceRpm, heartPct }) => {
    const cadence = cadenceRpm === undefined ? {} : { cadenceRpm }
    return heartPct === undefined
      ? { kind: 'steady', seconds, pct, ...cadence }
      : { kind: 'heart', seconds, pct: heartPct, planPct: pct, ...cadence }
  })
}
