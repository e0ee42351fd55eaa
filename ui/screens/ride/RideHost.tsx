import { type ReactNode, useCallback, useState } from 'react'
import { createRideSounds } from '#platform/ride/cues/ride-sounds.ts'
import { useClock } from '../../kit/hooks/use-clock.tsx'
import { useMountEffect } from '../../kit/hooks/use-mount-effect.ts'
import { useObservableValue } from '../../kit/hooks/use-observable-value.ts'
import { type RidingPlatform, supportsRiding, usePlatform } from '../../parts/services/use-platform.tsx'
import { type StartRide, StartRideContext } from '../../parts/services/use-start-ride.ts'
import { nowhere, useWay, WayProvider } from '../../parts/way/way.ts'
import { RideScreen } from './RideScreen.tsx'
import { createRideHost } from './ride-host.ts'
import { StartDialog } from './StartDialog.tsx'

interface RideHostProps {
  readonly children: ReactNode
}

/** Lets every screen start a ride, and shows the ride in the screens' place. */
export function RideHost(props: RideHostProps) {
  const services = usePlatform()
  return supportsRiding(services) ? <Host {...props} services={services} /> : props.children
}

function Host(props: RideHostProps & { readonly services: RidingPlatform }) {
  const { services, children } = props
  const way = useWay()
  const clock = useClock()
  const [host] = useState(() =>
    createRideHost({
      services,
      clock,
      createSounds: createRideSounds,
      places: {
        showRide: (rideId) => way.to({ screen: 'history', rideId })?.(),
        goOnWithFirstRun() {
          const afterRide = { screen: 'firstRun', step: 'afterRide' } as const
          if (way.to(afterRide)) way.replace(afterRide)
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

  if (state.at === 'ride') {
    return (
      <WayProvider value={nowhere}>
        <RideScreen ride={state.ride} onDone={host.leave} />
      </WayProvider>
    )
  }
  return (
    <StartRideContext value={start}>
      {children}
      <StartDialog
        host={host}
        state={state}
        onOpenDevices={() => {
          void host.leave()
          way.to({ screen: 'devices' })?.()
        }}
      />
    </StartRideContext>
  )
}
