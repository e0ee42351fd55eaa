import { rideLimits } from '#core/contract/records/limits.ts'
import type { Workout } from '#core/contract/records/workout-records.ts'

/** Why a workout can't be recorded with a ride; nothing when it can. */
export function workoutTooBigReason({
  steps,
  texts,
  name,
}: Pick<Workout, 'steps' | 'texts' | 'name'>): string | undefined {
  const written = (count: number) => count.toLocaleString('en-US')
  if (steps.length > rideLimits.steps) return `it has more than ${written(rideLimits.steps)} steps`
  if (texts.length > rideLimits.texts) return `it has more than ${written(rideLimits.texts)} text cues`
  if (name.length > rideLimits.textLength) return 'its name is too long'
  if (texts.some(({ message }) => message.length > rideLimits.textLength)) {
    return 'one of its text cues is too long'
  }
  return undefined
}
