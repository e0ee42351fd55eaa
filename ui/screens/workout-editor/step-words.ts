import type { WorkoutStep } from '#core/contract/records/workout-records.ts'
import { wattsOfPct } from '#core/training/workouts/workout-targets.ts'
import { formatClock } from '#core/words/durations.ts'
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

/** Why a change went no further. */
export const limitWords = {
  notANumber: 'Type a number',
  shortest: `${editorLimits.minStepSeconds} s is the least for a step`,
  longest: '2 h 30 min is the most for a workout',
  locked: 'The length is locked',
  lowest: `${editorLimits.minPct}% of FTP is the least`,
  highest: `${editorLimits.maxPct}% of FTP is the most`,
  highestHeld: `${editorLimits.planPct.max}% of FTP is the most for a held step`,
  cadence: '20 to 200 rpm',
  heartRate: '40% to 95% of max',
  lastStep: 'A workout needs at least one step',
  tooShortToSplit: 'A step needs 10 s to split',
  notARun: 'Select steps next to each other',
} as const
