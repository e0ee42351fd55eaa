import { useState } from 'react'
import type { ScheduledWorkout } from '#core/contract/records/calendar-records.ts'
import type { Ride } from '#core/contract/records/ride-records.ts'
import { useMountEffect } from '../../../kit/hooks/use-mount-effect.ts'
import { useOperations } from '../../../kit/operations/use-operations.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import { planChipText } from './plan-chip-text.ts'

interface PlannedRide {
  readonly row: ScheduledWorkout
  readonly chip: string | undefined
}

/** What the ride was in the rider's plan; nothing for one of its own, or while that is not known. */
export function usePlannedRide(ride: Ride): PlannedRide | undefined {
  const { schedule, plans } = usePlatform()
  const { run } = useOperations()
  const [planned, setPlanned] = useState<PlannedRide>()
  useMountEffect(() => {
    const { id: rideId, scheduledWorkoutId, workoutName } = ride
    if (!scheduledWorkoutId || workoutName === undefined) return
    const spec = { key: 'plan', operation: 'readScheduledWorkout', failure: 'Couldn’t load the plan', rideId }
    void run(spec, async () => {
      const row = await schedule.get(scheduledWorkoutId)
      return row && { row, chip: planChipText(row, row.planId ? await plans.get(row.planId) : undefined) }
    }).then((result) => {
      if (result.ok) setPlanned(result.value)
    })
  })
  return planned
}
