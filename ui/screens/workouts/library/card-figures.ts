import type { WorkoutSummary } from '#core/contract/records/library-views.ts'
import { hasHeartSteps } from '#core/training/heart/heart-step-setup.ts'
import { formatDuration } from '#core/words/durations.ts'
import { formatEffort } from '#core/words/efforts.ts'

interface CardFigure {
  readonly label: 'Length' | 'Load' | 'Effort'
  readonly value: string
}

/** Length, load and effort. What the heart decides is only known roughly, and told for all its lengths. */
export function cardFigures(
  workout: Pick<WorkoutSummary, 'steps' | 'durationSeconds' | 'load' | 'effort' | 'lengths' | 'test'>,
  isRampTest: boolean,
): readonly CardFigure[] {
  const { durationSeconds, load, effort } = workout
  const length = formatDuration(durationSeconds)
  if (!hasHeartSteps(workout.steps)) {
    return [
      { label: 'Length', value: isRampTest ? `About ${length}` : length },
      { label: 'Load', value: String(Math.round(load)) },
      { label: 'Effort', value: formatEffort(effort) },
    ]
  }
  const lengths = workout.lengths?.length ? workout.lengths : [workout]
  return [
    { label: 'Length', value: rangeText(lengths.map((one) => formatDuration(one.durationSeconds))) },
    { label: 'Load', value: approxRangeText(lengths.map((one) => Math.round(one.load))) },
    { label: 'Effort', value: `≈${formatEffort(effort)}` },
  ]
}

/** `≈40` or `≈40–62` */
function approxRangeText(values: readonly number[]): string {
  return `≈${rangeText([Math.min(...values), Math.max(...values)].map(String))}`
}

function rangeText(inOrder: readonly string[]): string {
  const [first, last] = [inOrder[0]!, inOrder.at(-1)!]
  return first === last ? first : `${first}–${last}`
}
