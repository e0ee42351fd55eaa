import type { WorkoutStep } from '../../contract/records/workout-records.ts'
import { weightedMean } from '../rides/weighted-mean.ts'
import { type PowerZoneNumber, powerZones, zoneOfPct } from '../zones.ts'
import { perSecondPct, stepMeanPct, stepSeconds } from './workout-targets.ts'

export interface WorkoutMetrics {
  readonly durationSeconds: number
  /** Weighted intensity in percent of FTP. */
  readonly weightedPct: number
  readonly effort: number
  readonly load: number
  /** Seconds in power zones 1 to 7. */
  readonly secondsInZone: readonly number[]
  readonly dominantZone: PowerZoneNumber
}

export function workoutMetrics(steps: readonly WorkoutStep[]): WorkoutMetrics {
  const targets = perSecondPct(steps)
  const secondsInZone = powerZones.map(() => 0)
  for (const pct of targets) secondsInZone[zoneOfPct(pct) - 1]! += 1
  const weightedPct = weightedMean(targets)
  const effort = weightedPct / 100
  return {
    durationSeconds: targets.length,
    weightedPct,
    effort,
    load: loadOf(targets.length, effort),
    secondsInZone,
    dominantZone: dominantZoneOf(targets),
  }
}

/** An hour at an effort of 1 is a load of 100. */
export function loadOf(seconds: number, effort: number): number {
  return (seconds * effort ** 2) / 36
}

/** The zone that shapes a workout: its seconds weigh by the fourth power of their intensity. */
export function dominantZoneOf(perSecond: readonly number[]): PowerZoneNumber {
  return heaviestZone(perSecond.map((pct) => ({ pct, seconds: 1 })))
}

/** As `dominantZoneOf` their seconds, without writing them all out: lists ask this of many workouts at once. */
export function dominantZoneOfSteps(steps: readonly WorkoutStep[]): PowerZoneNumber {
  return heaviestZone(
    steps.flatMap((step) =>
      step.kind === 'ramp'
        ? perSecondPct([step]).map((pct) => ({ pct, seconds: 1 }))
        : { pct: stepMeanPct(step) ?? 0, seconds: stepSeconds(step) },
    ),
  )
}

function heaviestZone(
  pieces: readonly { readonly pct: number; readonly seconds: number }[],
): PowerZoneNumber {
  const weights = powerZones.map(() => 0)
  for (const { pct, seconds } of pieces) weights[zoneOfPct(pct) - 1]! += seconds * (pct / 100) ** 4
  // the first of equals: a tie goes to the lower zone
  return powerZones[weights.indexOf(Math.max(...weights))]!.zone
}
