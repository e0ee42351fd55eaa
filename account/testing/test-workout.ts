import type { Workout, WorkoutStep } from '#core/contract/records/workout-records.ts'
import { workoutMetrics } from '#core/training/workouts/workout-metrics.ts'

const at = '2026-10-07T10:00:00.000Z'

/** One steady step, unless the fields say otherwise. */
export function testWorkout(id: string, minutes: number, fields: Partial<Workout> = {}): Workout {
  const steps: readonly WorkoutStep[] = fields.steps ?? [{ kind: 'steady', seconds: 60 * minutes, pct: 65 }]
  return {
    id,
    name: id,
    description: '',
    tags: [],
    steps,
    texts: [],
    ...workoutMetrics(steps),
    source: 'zwo',
    sourceKey: id,
    contentHash: 'a',
    createdAt: at,
    updatedAt: at,
    ...fields,
  }
}
