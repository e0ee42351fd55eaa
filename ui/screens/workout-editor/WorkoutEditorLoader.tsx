import { useCallback, useEffect, useState } from 'react'
import { errorMessageOf } from '#core/base/errors.ts'
import type { EntityId } from '#core/base/ids.ts'
import { Button } from '../../kit/Button.tsx'
import { useLatestRequest } from '../../kit/hooks/use-latest-request.ts'
import { LoadingLine } from '../../kit/LoadingLine.tsx'
import { Notice } from '../../kit/Notice.tsx'
import { Screen } from '../../kit/Screen.tsx'
import { usePlatform } from '../../parts/services/use-platform.tsx'
import { type EditedWorkout, isOwn } from './edited-workout.ts'
import { WorkoutEditor, type WorkoutEditorProps } from './WorkoutEditor.tsx'

interface WorkoutEditorLoaderProps extends Pick<WorkoutEditorProps, 'onDone' | 'onBack'> {
  readonly workoutId: EntityId
  readonly onToLibrary: () => void
}

/** Reads the workout before the editor opens on it. */
export function WorkoutEditorLoader({ workoutId, onToLibrary, ...editor }: WorkoutEditorLoaderProps) {
  const { loaded, load } = useEditedWorkout(workoutId)
  if (loaded?.edited) return <WorkoutEditor {...editor} edited={loaded.edited} />
  return (
    <Screen titleId="customize-title" title="Customize">
      {!loaded && <LoadingLine>Opening…</LoadingLine>}
      {loaded?.isGone && (
        <Notice action={<Button onClick={onToLibrary}>Back to Workouts</Button>}>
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
function useEditedWorkout(workoutId: EntityId) {
  const { workouts } = usePlatform()
  const beginRequest = useLatestRequest()
  const [loaded, setLoaded] = useState<Loaded>()
  const load = useCallback(() => {
    const isReplaced = beginRequest()
    const read = async (): Promise<Loaded> => {
      const workout = await workouts.get(workoutId)
      if (!workout) return { isGone: true }
      if (!isOwn(workout)) return { edited: { workout, basedOn: workout } }
      const { basedOnId } = workout
      return { edited: { workout, basedOn: basedOnId ? await workouts.get(basedOnId) : undefined } }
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
