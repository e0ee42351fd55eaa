import { useState } from 'react'
import type { EntityId } from '#core/base/ids.ts'
import type { WorkoutSummary } from '#core/contract/records/library-views.ts'
import type { Workout } from '#core/contract/records/workout-records.ts'
import { scaleHeartWorkout } from '#core/workouts/scale-heart-workout.ts'
import { useLatestRequest } from '../../../kit/hooks/use-latest-request.ts'
import { useMountEffect } from '../../../kit/hooks/use-mount-effect.ts'
import type { OperationRunner } from '../../../kit/operations/use-operations.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'

export const loadFailure = 'Couldn’t open this workout'

export interface ShownWorkout {
  /** What the sheet shows: the workout it was opened for, another length of it or a similar one. */
  readonly workout: WorkoutSummary
  /** All of it, once it is there: what can be ridden. */
  readonly loaded?: Workout | undefined
  /** What the rider has just renamed the workout to that the sheet was opened for. */
  readonly newName?: string | undefined
  /** The workout that it was made from. */
  readonly basedOn?: string | undefined
  retry(): void
  pick(workout: WorkoutSummary): void
  pickLength(id: EntityId): void
  /** Fails with a sentence for the rider. */
  rename(name: string): Promise<WorkoutSummary>
}

export function useShownWorkout(opened: WorkoutSummary, { run, dismiss }: OperationRunner): ShownWorkout {
  const { workouts } = usePlatform()
  const [workout, setWorkout] = useState(opened)
  const [loaded, setLoaded] = useState<Workout>()
  const [newName, setNewName] = useState<string>()
  const [basedOn, setBasedOn] = useState<string>()
  const beginRequest = useLatestRequest()

  const load = async (id: EntityId) => {
    const stale = beginRequest()
    const result = await run(
      { key: 'load', operation: 'getWorkout', failure: loadFailure, stale },
      async () => {
        const found = await workouts.get(id)
        if (!found) throw new Error('It is no longer in your library.')
        return found
      },
    )
    if (!result.ok || stale()) return
    const { value } = result
    setLoaded(value)
    const { lengths } = value
    if (lengths) setWorkout((shown) => (shown.lengths ? shown : { ...shown, lengths }))
  }
  const show = (next: WorkoutSummary) => {
    setWorkout(next)
    setLoaded(undefined)
    dismiss('load')
    void load(next.id)
  }

  useMountEffect(() => {
    void load(opened.id)
    if (opened.basedOnId) {
      // only a name beside the others: the sheet does without it
      workouts.get(opened.basedOnId).then(
        (base) => setBasedOn(base?.name),
        () => {},
      )
    }
  })

  return {
    workout,
    loaded,
    newName,
    basedOn: workout.basedOnId === opened.basedOnId ? basedOn : undefined,
    retry: () => void load(workout.id),
    pick: show,
    pickLength(id) {
      const length = workout.lengths?.find((each) => each.id === id)
      if (!length || id === workout.id) return
      const { durationSeconds } = length
      show({ ...workout, ...length, steps: scaleHeartWorkout(workout.steps, durationSeconds) })
    },
    async rename(name) {
      await workouts.rename(workout.id, name)
      const renamed = { ...workout, name }
      setWorkout(renamed)
      if (workout.id === opened.id) setNewName(name)
      setLoaded((latest) => latest && (latest.id === workout.id ? { ...latest, name } : latest))
      return renamed
    },
  }
}
