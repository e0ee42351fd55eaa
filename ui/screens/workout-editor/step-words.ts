import type { WorkoutStep } from '#core/contract/records/workout-records.ts'
import { wattsOfPct } from '#core/training/workouts/workout-targets.ts'
import { formatClock, formatDuration } from '#core/words/durations.ts'
import { editorLimits } from '#core/workouts/editing/editor-limits.ts'

/** `5:00, 150 W, 60% of FTP` */
export function stepWords(step: WorkoutStep, ftpWatts: number): string {
  const clock = formatClock(step.seconds)
  const watts = (pct: number) => `${wattsOfPct(pct, ftpWatts)} W`
  switch (step.kind) {
    case 'steady':
      return `${clock}, ${watts(step.pct)}, ${Math.round(step.pct)}% of FTP`
    case 'ramp':
      return `${clock}, ${watts(step.fromPct)} to ${watts(step.toPct)}`
    case 'heart':
      return `${clock}, ${step.pct}% of max, from ${watts(step.planPct)}`
    case 'free':
      return `${clock}, free`
  }
}

const { minStepSeconds, maxTotalSeconds, minPct, maxPct, planPct, cadenceRpm, heartPct } = editorLimits

/** Why a change went no further. */
export const limitWords = {
  notANumber: 'Type a number',
  shortest: `${minStepSeconds} s is the least for a step`,
  longest: `${formatDuration(maxTotalSeconds)} is the most for a workout`,
  locked: 'The length is locked',
  lowest: `${minPct}% of FTP is the least`,
  highest: `${maxPct}% of FTP is the most`,
  highestHeld: `${planPct.max}% of FTP is the most for a held step`,
  cadence: `${cadenceRpm.min} to ${cadenceRpm.max} rpm`,
  heartRate: `${heartPct.min}% to ${heartPct.max}% of max`,
  lastStep: 'A workout needs at least one step',
  tooShortToSplit: `A step needs ${2 * minStepSeconds} s to split`,
  notARun: 'Select steps next to each other',
} as const
