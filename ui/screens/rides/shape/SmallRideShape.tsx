import type { Ride } from '#core/contract/records/ride-records.ts'
import { isCutShort } from '#core/training/rides/ridden-workout.ts'
import { WorkoutProfile } from '../../../parts/profile/WorkoutProfile.tsx'
import { useRideShapeFigure } from './use-ride-shape.ts'

/** A ride as a small drawing in a list: what was ridden, over its steps where it had any. */
export function SmallRideShape({ ride }: { readonly ride: Ride }) {
  const ridden = useRideShapeFigure(ride)
  const { steps = [] } = ride
  if (!ridden && steps.length === 0) return null
  if (!ridden) return <WorkoutProfile size="small" steps={steps} />
  return steps.length > 0 ? (
    <WorkoutProfile size="small" steps={steps} ridden={ridden} state="traced" cutShort={isCutShort(ride)} />
  ) : (
    <WorkoutProfile size="small" ridden={ridden} state="ridden" cutShort={false} />
  )
}
