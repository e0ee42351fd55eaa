import { useCallback, useEffect, useState } from 'react'
import { errorMessageOf } from '#core/base/errors.ts'
import type { EntityId } from '#core/base/ids.ts'
import { type NewWorkoutDraft, scratchWorkoutDraft } from '#core/workouts/composer/new-workout-draft.ts'
import { Button } from '../../kit/Button.tsx'
import { useLatestRequest } from '../../kit/hooks/use-latest-request.ts'
import { LoadingLine } from '../../kit/LoadingLine.tsx'
import { Notice } from '../../kit/Notice.tsx'
import { Screen } from '../../kit/Screen.tsx'
import { usePlatform } from '../../parts/services/use-platform.tsx'
import { useWay } from '../../parts/way/way.ts'
import { type EditedWorkout, isOwn } from './edited-workout.ts'
import { WorkoutEditor } from './WorkoutEditor.tsx'

interface CustomizeScreenProps {
  /** `new` for one that is yet to be made. */
  readonly workoutId: EntityId
  readonly newWorkout?: NewWorkoutDraft | undefined
}

/** The workout editor, on a workout of the library or on a new one. */
export function CustomizeScreen({ workoutId, newWorkout = scratchWorkoutDraft }: CustomizeScreenProps) {
  const isNew = workoutId === 'new'
  const way = useWay()
  const { loaded, load } = useEditedWorkout(isNew ? undefined : workoutId)
  const edited: EditedWorkout | undefined = isNew ? { made: newWorkout } : loaded?.edited
  if (edited) {
    return (
      <WorkoutEditor
        edited={edited}
        onDone={({ id }) => way.replace({ screen: 'workouts', workoutId: id })}
        onBack={() => way.back({ screen: 'workouts', ...(isNew ? {} : { workoutId }) })}
      />
    )
  }
  return (
    <Screen titleId="customize-title" title="Customize">
      {!loaded && <LoadingLine>Opening…</LoadingLine>}
      {loaded?.isGone && (
        <Notice
          action={<Button onClick={() => way.replace({ screen: 'workouts' })}>Back to Workouts</Button>}
        >
          That workout is no longer in your library.
        </Notice>
      )}
      {loaded?.failure && (
        <Notice tone="error" title="Couldn’t open this workout" onRetry={load}>
          {loaded.failure}
        </Notice>
      )}
    </Screen>
  )
}

interface Loaded {
  readonly edited?: EditedWorkout
  readonly isGone?: boolean
  readonly failure?: string
}

/** The workout with the one that it is based on: a library workout is the base of its own copy. */
function useEditedWorkout(workoutId: EntityId | undefined) {
  const { workouts } = usePlatform()
  const beginRequest = useLatestRequest()
  const [loaded, setLoaded] = useState<Loaded>()
  const load = useCallback(() => {
    if (workoutId === undefined) return
    const isReplaced = beginRequest()
    const read = async (): Promise<Loaded> => {
      const workout = await workouts.get(workoutId)
      if (!workout) return { isGone: true }
      const { basedOnId } = workout
      const ownBase = async () => (basedOnId ? workouts.get(basedOnId) : undefined)
      return { edited: { workout, basedOn: isOwn(workout) ? await ownBase() : workout } }
    }
    setLoaded(undefined)
    read()
      .catch((error): Loaded => {
        console.error('[ormelo:ui] could not open the workout', error)
        return { failure: errorMessageOf(error) }
      })
      .then((answer) => {
        if (!isReplaced()) setLoaded(answer)
      })
  }, [workouts, workoutId, beginRequest])
  useEffect(load, [load])
  return { loaded, load }
}
