import type { RideEffort } from '#core/contract/records/ride-views.ts'

export function rideTitle({ workoutName }: Pick<RideEffort, 'workoutName'>): string {
  return workoutName ?? 'Free ride'
}
