import { RidesScreen } from '../screens/rides/index.ts'
import type { Place } from './place.ts'
import { describeRoute } from './route-words.ts'

export function RidesPlace({ place }: { readonly place: Place<'history'> }) {
  const { route, visit, navigation, startRide, to } = place
  const { from } = visit
  return (
    <RidesScreen
      openRideId={route.rideId}
      onRideShown={(rideId) => navigation.note({ screen: 'history', ...(rideId ? { rideId } : {}) })}
      returnTo={
        route.rideId && from && from.screen !== 'history'
          ? {
              rideId: route.rideId,
              label: `‹ Back to ${describeRoute(from).title}`,
              go: () => navigation.back({ screen: 'history' }),
            }
          : undefined
      }
      onPickWorkout={to({ screen: 'workouts' })}
      onBringRides={to({ screen: 'integrations', section: 'rides' })}
      onRide={startRide && ((workout) => startRide(workout))}
    />
  )
}
