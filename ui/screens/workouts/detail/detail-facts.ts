import type { RampTestLayout } from '#core/contract/records/checkpoint-records.ts'
import type { WorkoutSummary } from '#core/contract/records/library-views.ts'
import { hasHeartSteps } from '#core/training/heart/heart-step-setup.ts'
import { formatDuration } from '#core/words/durations.ts'
import { effortWord, formatEffort } from '#core/words/efforts.ts'

interface DetailFact {
  readonly label: string
  readonly value: string
}

interface RiderNumbers {
  readonly ftpWatts: number
  readonly maxHeartRateBpm?: number | undefined
}

/** What a workout asks, in the rider's own numbers. */
export function detailFacts(
  workout: Pick<WorkoutSummary, 'steps' | 'durationSeconds' | 'load' | 'effort'>,
  ramp: RampTestLayout | undefined,
  { ftpWatts, maxHeartRateBpm }: RiderNumbers,
): readonly DetailFact[] {
  const { steps, load, effort } = workout
  const length = formatDuration(workout.durationSeconds)
  const ftp = { label: 'Your FTP', value: `${ftpWatts} W` }
  if (ramp) {
    const wattsOf = (pct: number) => (ftpWatts * pct) / 100
    return [
      { label: 'Length', value: `About ${length}` },
      { label: 'Starts at', value: `${Math.round(wattsOf(ramp.startPct))} W` },
      { label: 'Each minute', value: `+${Number(wattsOf(ramp.stepPct).toFixed(1))} W` },
      ftp,
    ]
  }
  if (steps.every((step) => step.kind === 'free')) {
    return [
      { label: 'Length', value: length },
      { label: 'Target', value: 'Free: you choose the effort' },
    ]
  }
  // how much a held heart rate takes is only known once it is ridden
  const held = hasHeartSteps(steps)
  const about = held ? '≈' : ''
  return [
    { label: 'Length', value: length },
    { label: 'Load', value: `${about}${Math.round(load)}` },
    { label: `Effort, ${effortWord(effort)}`, value: `${about}${formatEffort(effort)}` },
    ftp,
    ...(held
      ? [{ label: 'Your max heart rate', value: maxHeartRateBpm ? `${maxHeartRateBpm} bpm` : 'Not set' }]
      : []),
  ]
}
