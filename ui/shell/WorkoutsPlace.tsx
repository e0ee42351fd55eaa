import { WorkoutsScreen } from '../screens/workouts/index.ts'
import type { Place } from './place.ts'

export function WorkoutsPlace({ place }: { readonly place: Place<'workouts'> }) {
  const { route, navigation, startRide, wide, to } = place
  const canCustomize = wide && to({ screen: 'customize', workoutId: 'new' }) !== undefined
  const canSeeWeek = to({ screen: 'week' }) !== undefined
  return (
    <WorkoutsScreen
      initialWorkoutId={route.workoutId}
      onOpenChange={(workoutId) =>
        navigation.note({ screen: 'workouts', ...(workoutId ? { workoutId } : {}) })
      }
      onRide={startRide && ((workout) => startRide(workout))}
      onOpenDevices={startRide && to({ screen: 'devices' })}
      onOpenMaxHeartRate={to({ screen: 'you' })}
      onCustomize={
        canCustomize ? (workout) => navigation.go({ screen: 'customize', workoutId: workout.id }) : undefined
      }
      onSeeWeek={canSeeWeek ? (week) => navigation.go({ screen: 'week', week }) : undefined}
    />
  )
}
