import { createContext, useContext } from 'react'
import type { EntityId } from '#core/base/ids.ts'
import type { Workout } from '#core/contract/records/workout-records.ts'

interface RideOptions {
  /** The first ride of the first run. */
  readonly firstRide?: boolean
  /** Begins with the introduction to riding at a held power. */
  readonly ergIntro?: boolean
}

export type StartRide = (workout: Workout, scheduledWorkoutId?: EntityId, options?: RideOptions) => void

/** Given by the ride host; nothing where rides are not possible. */
export const StartRideContext = createContext<StartRide | undefined>(undefined)

export function useStartRide(): StartRide | undefined {
  return useContext(StartRideContext)
}
