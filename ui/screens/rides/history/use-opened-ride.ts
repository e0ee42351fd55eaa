import { type RefObject, useCallback, useRef } from 'react'
import type { EntityId } from '#core/base/ids.ts'
import { present } from '#core/base/present.ts'
import type { Ride } from '#core/contract/records/ride-records.ts'
import { useClock } from '../../../kit/hooks/use-clock.tsx'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import type { Route } from '../../../parts/way/routes.ts'
import { useOpenedDetail } from '../../../parts/way/use-opened-detail.ts'
import { titleId } from '../review/ReviewHead.tsx'
import type { OpenedRide } from '../review/use-ride-samples.ts'

export interface OpenedRidePlace {
  /** Around the list and the ride. */
  readonly frame: RefObject<HTMLDivElement | null>
  readonly opened?: OpenedRide | undefined
  /** The first ride is on its way, which the rider came for. */
  readonly isArriving: boolean
  readonly error?: string | undefined
  open(ride: Ride): void
  /** One of which no more is known. */
  openById(id: EntityId): void
  close(): void
  /** Gives the focus back to the row of the ride that was closed, which is drawn anew. */
  rowShown(ride: Ride, row: HTMLElement): void
  dismissError(): void
}

export const openFailure = 'Couldn’t open this ride'
/** The longest rides take longer to read: those show what the list knows of them first. */
const patienceMs = 250

/** Shows a ride in the screen's place. */
export function useOpenedRide(): OpenedRidePlace {
  const { rides } = usePlatform()
  const { scheduler } = useClock()
  const opener = useRef<Element>(null)
  const last = useRef<EntityId>(undefined)

  const readStored = async (id: EntityId) => {
    const ride = await rides.get(id)
    if (ride) return ride
    throw new Error('It is no longer in your history.')
  }
  const readListed = (ride: Ride): Promise<OpenedRide> => {
    const stored = readStored(ride.id)
    const summary = new Promise<OpenedRide>((resolve) =>
      scheduler.after(patienceMs, () => resolve({ ride: { ...ride, samples: [] }, stored })),
    )
    return Promise.race([stored.then((whole) => ({ ride: whole })), summary])
  }

  const place = useOpenedDetail<OpenedRide>({
    idIn: rideOf,
    placeWith: withRide,
    specOf: (rideId) => ({ operation: 'getRide', failure: openFailure, rideId }),
    read: async (id) => ({ ride: await readStored(id) }),
    onOpened(id) {
      last.current = id
      document.getElementById(titleId)?.focus({ preventScroll: true })
    },
    onClosed() {
      // the rider goes on from where they opened the ride
      if (opener.current instanceof HTMLElement) opener.current.focus({ preventScroll: true })
    },
  })

  const rowShown = useCallback((ride: Ride, row: HTMLElement) => {
    if (ride.id !== last.current) return
    // only while no control has it: rows come and go as the list scrolls, and the heading stands in for them
    if (document.activeElement === document.body || document.activeElement?.matches('main h1')) {
      row.focus({ preventScroll: true })
    }
  }, [])

  return {
    ...place,
    open(ride) {
      opener.current = document.activeElement
      void place.open(ride.id, () => readListed(ride))
    },
    openById(id) {
      opener.current = document.activeElement
      void place.open(id)
    },
    rowShown,
  }
}

export function rideOf(route: Route): EntityId | undefined {
  return 'rideId' in route ? route.rideId : undefined
}

/** The place with another ride over it, or with none. */
export function withRide(route: Route, rideId: EntityId | undefined): Route {
  return present<Route>({ ...route, ...{ rideId } })
}
