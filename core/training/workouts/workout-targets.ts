import { maxOfPresent, meanOfPresent } from '../../base/statistics.ts'
import { isWithin } from '../../base/unknown-values.ts'
import { stepLimits } from '../../contract/records/limits.ts'
import type { WorkoutStep } from '../../contract/records/workout-records.ts'

/** The target of every second in percent of FTP; 0 while riding free. */
export function perSecondPct(steps: readonly WorkoutStep[]): number[] {
  return targetsOf(steps).map((pct) => pct ?? 0)
}

export function perSecondTargetWatts(
  steps: readonly WorkoutStep[],
  ftpWatts: number,
): (number | undefined)[] {
  return targetsOf(steps).map((pct) => (pct === undefined ? undefined : (pct * ftpWatts) / 100))
}

/** In whole watts, the same everywhere: multiplied first, or 57 % of 250 W would be a hair less than 142.5 W. */
export function wattsOfPct(pct: number, ftpWatts: number): number {
  return Math.round((pct * ftpWatts) / 100)
}

/** How long a step really lasts: the ride's clock has whole seconds. */
export function stepSeconds(step: WorkoutStep): number {
  return Math.max(0, Math.round(step.seconds))
}

export function plannedSecondsOf(steps: readonly WorkoutStep[]): number {
  return stepStarts(steps).total
}

export function stepStarts(steps: readonly WorkoutStep[]): { starts: number[]; total: number } {
  let total = 0
  const starts = steps.map((step) => {
    const start = total
    total += stepSeconds(step)
    return start
  })
  return { starts, total }
}

/** What a step asks for in percent of FTP: both ends of a ramp, nothing while riding free. */
export function stepPcts(step: WorkoutStep): readonly number[] {
  switch (step.kind) {
    case 'steady':
      return [step.pct]
    case 'heart':
      return [step.planPct]
    case 'ramp':
      return [step.fromPct, step.toPct]
    case 'free':
      return []
  }
}

/** The percentage of FTP that stands for a whole step. */
export function stepMeanPct(step: WorkoutStep): number | undefined {
  return meanOfPresent(stepPcts(step), (pct) => pct)
}

/** The highest one that a step reaches. */
export function stepPeakPct(step: WorkoutStep): number | undefined {
  return maxOfPresent(stepPcts(step), (pct) => pct)
}

/** For readers of stored steps: a cadence that no rider can hold is dropped from the step. */
export function cadenceField(value: unknown): { cadenceRpm?: number } {
  return isWithin(value, stepLimits.cadenceRpm) ? { cadenceRpm: value } : {}
}

function targetsOf(steps: readonly WorkoutStep[]): (number | undefined)[] {
  const targets: (number | undefined)[] = []
  for (const step of steps) {
    const seconds = stepSeconds(step)
    const mean = stepMeanPct(step)
    for (let second = 0; second < seconds; second += 1) {
      targets.push(
        step.kind === 'ramp' ? step.fromPct + ((step.toPct - step.fromPct) * (second + 0.5)) / seconds : mean,
      )
    }
  }
  return targets
}
