import { type ReactNode, useCallback, useState } from 'react'
import type { EntityId } from '#core/base/ids.ts'
import { createRideSounds } from '#platform/ride/cues/ride-sounds.ts'
import { useClock } from '../../kit/hooks/use-clock.tsx'
import { useMountEffect } from '../../kit/hooks/use-mount-effect.ts'
import { useObservableValue } from '../../kit/hooks/use-observable-value.ts'
import { type RidingPlatform, supportsRiding, usePlatform } from '../../parts/services/use-platform.tsx'
import { type StartRide, StartRideContext } from '../../parts/services/use-start-ride.ts'
import { RideScreen } from './RideScreen.tsx'
import { createRideHost } from './ride-host.ts'
import { StartDialog } from './StartDialog.tsx'

export interface RideHostProps {
  readonly navigation: RideNavigation
  /** Nothing leads to a screen that is not built. */
  readonly isBuilt: (screen: 'history' | 'firstRun') => boolean
  readonly children: ReactNode
}

/** What the host uses of the page's navigation, which keeps the place that the ride came from. */
export interface RideNavigation {
  go(route: { readonly screen: 'history'; readonly rideId: EntityId } | { readonly screen: 'devices' }): void
  replace(route: { readonly screen: 'firstRun'; readonly step: 'afterRide' }): void
}

/** Lets every screen start a ride, and shows the ride in the screens' place. */
export function RideHost(props: RideHostProps) {
  const services = usePlatform()
  return supportsRiding(services) ? <Host {...props} services={services} /> : props.children
}

function Host(props: RideHostProps & { readonly services: RidingPlatform }) {
  const { services, navigation, isBuilt, children } = props
  const clock = useClock()
  const [host] = useState(() =>
    createRideHost({
      services,
      clock,
      createSounds: createRideSounds,
      places: {
        showRide(rideId) {
          if (isBuilt('history')) navigation.go({ screen: 'history', rideId })
        },
        goOnWithFirstRun() {
          if (isBuilt('firstRun')) navigation.replace({ screen: 'firstRun', step: 'afterRide' })
        },
      },
    }),
  )
  useMountEffect(() => {
    void host.open()
    return host.close
  })
  const state = useObservableValue(host.state)
  const start = useCallback<StartRide>(
    (workout, scheduledWorkoutId, options) =>
      void host.start({ workout, ...(scheduledWorkoutId ? { scheduledWorkoutId } : {}), ...options }),
    [host],
  )

  if (state.at === 'ride') return <RideScreen ride={state.ride} onDone={host.leave} />
  return (
    <StartRideContext value={start}>
      {children}
      <StartDialog
        host={host}
        state={state}
        onOpenDevices={() => {
          void host.leave()
          navigation.go({ screen: 'devices' })
        }}
      />
    </StartRideContext>
  )
}
