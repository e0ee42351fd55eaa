import { mondayOf } from '#core/base/days.ts'
import { TodayScreen } from '../screens/today/index.ts'
import type { Place } from './place.ts'

export function TodayPlace({ place }: { readonly place: Place<'home'> }) {
  const { navigation, startRide, wide, to } = place
  const isCustomizing = wide && to({ screen: 'customize', workoutId: 'new' }) !== undefined
  return (
    <TodayScreen
      onRide={startRide && ((workout, scheduledWorkoutId) => startRide(workout, scheduledWorkoutId))}
      onOpenCalendar={
        to({ screen: 'week' }) &&
        ((day) => navigation.go({ screen: 'week', ...(day ? { week: mondayOf(day) } : {}) }))
      }
      onChangeWeek={to({ screen: 'week', sheet: 'change' })}
      onOpenYourWeek={to({ screen: 'week', sheet: 'usual' })}
      onOpenWorkouts={to({ screen: 'workouts' })}
      onOpenPlans={
        to({ screen: 'plans' }) &&
        ((planId) => navigation.go({ screen: 'plans', ...(planId ? { planId } : {}) }))
      }
      onOpenYou={to({ screen: 'you' })}
      onOpenDevices={startRide && to({ screen: 'devices' })}
      onCustomize={
        isCustomizing ? (workout) => navigation.go({ screen: 'customize', workoutId: workout.id }) : undefined
      }
    />
  )
}
