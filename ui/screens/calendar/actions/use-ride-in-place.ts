import { useRef } from 'react'
import type { Ride } from '#core/contract/records/ride-records.ts'
import { useOpenedRide } from '../../rides/index.ts'

/** Shows a ride in the calendar's place, and comes back to the entry that it was opened from. */
export function useRideInPlace() {
  const place = useOpenedRide({ openRideId: undefined, onRideShown: undefined })
  const opener = useRef<Element>(null)
  return {
    ...place,
    open(ride: Ride) {
      opener.current = document.activeElement
      place.open(ride)
    },
    close() {
      place.close()
      if (opener.current instanceof HTMLElement) opener.current.focus({ preventScroll: true })
    },
  }
}

export type RideInPlace = ReturnType<typeof useRideInPlace>
