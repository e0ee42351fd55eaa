import { useState } from 'react'
import type { EntityId } from '#core/base/ids.ts'
import { type NewWorkoutDraft, scratchWorkoutDraft } from '#core/workouts/composer/new-workout-draft.ts'
import { useWay } from '../../parts/way/way.ts'
import { WorkoutsScreen } from '../workouts/index.ts'
import { WorkoutEditor } from './WorkoutEditor.tsx'
import { WorkoutEditorLoader } from './WorkoutEditorLoader.tsx'

interface CustomizeRouteProps {
  /** `new` for one that is yet to be made. */
  readonly workoutId: EntityId
  readonly newWorkout?: NewWorkoutDraft | undefined
}

/** The workout editor, on a workout of the library or on a new one. */
export function CustomizeRoute({ workoutId, newWorkout = scratchWorkoutDraft }: CustomizeRouteProps) {
  const way = useWay()
  // the saved workout takes the editor's place: going back never opens it again
  const onDone = ({ id }: { readonly id: EntityId }) => way.replace({ screen: 'workouts', workoutId: id })
  // its address may lead to a window too narrow for it; made wider, that one keeps what the rider has open there
  const [hasRoom] = useState(() => way.to({ screen: 'customize', workoutId }) !== undefined)
  if (!hasRoom) return <WorkoutsScreen />
  return workoutId === 'new' ? (
    <WorkoutEditor
      edited={{ made: newWorkout }}
      onDone={onDone}
      onBack={() => way.back({ screen: 'workouts' })}
    />
  ) : (
    <WorkoutEditorLoader
      key={workoutId}
      workoutId={workoutId}
      onDone={onDone}
      onBack={() => way.back({ screen: 'workouts', workoutId })}
      onToLibrary={() => way.replace({ screen: 'workouts' })}
    />
  )
}
