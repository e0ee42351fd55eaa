import { useState } from 'react'
import type { ScheduledWorkout } from '#core/contract/records/calendar-records.ts'
import type { Ride } from '#core/contract/records/ride-records.ts'
import { useMountEffect } from '../../../kit/hooks/use-mount-effect.ts'
import { useOperations } from '../../../kit/operations/use-operations.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import { planChipText } from './plan-chip-text.ts'

export interface RideInPlan {
  readonly row: ScheduledWorkout
  readonly chip: string | undefined
}

/** What the ride was in the rider's plan; nothing for one of its own. */
export function useRideInPlan(ride: Ride): RideInPlan | 'arriving' | undefined {
  const { schedule, plans } = usePlatform()
  const { run } = useOperations()
  const { id: rideId, scheduledWorkoutId, workoutName } = ride
  const isPlanned = scheduledWorkoutId !== undefined && workoutName !== undefined
  const [planned, setPlanned] = useState<RideInPlan | 'arriving' | undefined>(
    isPlanned ? 'arriving' : undefined,
  )
  useMountEffect(() => {
    if (!isPlanned) return
    const spec = { key: 'plan', operation: 'readScheduledWorkout', failure: 'Couldn’t load the plan', rideId }
    void run(spec, async () => {
      const row = await schedule.get(scheduledWorkoutId)
      return row && { row, chip: planChipText(row, row.planId ? await plans.get(row.planId) : undefined) }
    }).then((result) => {
      setPlanned(result.ok ? result.value : undefined)
    })
  })
  return planned
}
