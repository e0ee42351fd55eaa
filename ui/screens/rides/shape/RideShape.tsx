import type { Ride } from '#core/contract/records/ride-records.ts'
import { WorkoutProfile } from '../../../parts/profile/WorkoutProfile.tsx'
import { rideShapeFigure } from './ride-shape-figure.ts'

/** What a ride looked like, until every second of it is there. */
export function RideShape({ ride }: { readonly ride: Ride }) {
  const { steps = [], metrics } = ride
  const ridden = rideShapeFigure(ride)
  if (!ridden && steps.length === 0) return null
  const minutes = Math.max(1, Math.round(metrics.durationSeconds / 60))
  return (
    <WorkoutProfile
      size="large"
      steps={steps}
      ridden={ridden}
      state={!ridden ? 'plan' : steps.length > 0 ? 'traced' : 'ridden'}
      showPlan={false}
      cutShort={false}
      label={`The shape of your ride, ${minutes} minutes long`}
    />
  )
}
