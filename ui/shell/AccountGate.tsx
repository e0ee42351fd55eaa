import { type ReactNode, useState } from 'react'
import { athleteSettings } from '#core/contract/settings/app-settings.ts'
import type { ServicesRecord } from '#platform/services-record.ts'
import { useMountEffect } from '../kit/hooks/use-mount-effect.ts'
import { useObservableValue } from '../kit/hooks/use-observable-value.ts'
import { supportsRiding, usePlatform } from '../parts/services/use-platform.tsx'
import { useSignInRequest } from '../parts/sign-in/sign-in-request.ts'
import { AccountArriving } from './AccountArriving.tsx'
import { type Arrival, endsArrival, gateFace } from './account-gate.ts'
import { EmailSignInScreen } from './EmailSignInScreen.tsx'
import { SignInScreen } from './SignInScreen.tsx'

/** Shows the page to whoever has an account open, and the way in to everybody else. */
export function AccountGate({ children }: { readonly children: ReactNode }) {
  const services = usePlatform()
  const session = useObservableValue(services.auth.session)
  const signInRequested = useObservableValue(useSignInRequest())
  const arrival = useArrival(services)
  const status = useObservableValue(services.sync.status)
  switch (gateFace({ session, signInRequested, arrival, canRide: supportsRiding(services) })) {
    case 'nothing':
      return null
    case 'welcome':
      return <EmailSignInScreen />
    case 'signIn':
      return <SignInScreen />
    case 'arriving':
      return <AccountArriving status={status} />
    case 'app':
      return children
  }
}

/**
 * An account that was never synced here is on its way, unless it began here. Rides say nothing of that alone: those
 * that were ridden without an account are there from the first moment.
 */
function useArrival({ auth, sync, rides, storage }: ServicesRecord): Arrival {
  const signedIn = auth.session.get().state === 'signedIn'
  const [arrival, setArrival] = useState<Arrival>(
    signedIn && !endsArrival(sync.status.get()) ? 'unknown' : 'over',
  )
  useMountEffect(() => {
    if (arrival === 'over') return
    const stop = sync.status.subscribe((status) => {
      if (endsArrival(status)) setArrival('over')
    })
    // the sync may have ended between the first drawing and now
    if (endsArrival(sync.status.get())) setArrival('over')
    const decide = (next: Arrival) => setArrival((now) => (now === 'unknown' ? next : now))
    Promise.all([rides.list({ limit: 1 }), storage.getSetting(athleteSettings.onboarding)]).then(
      ([{ total }, { seenAt }]) => decide(total === 0 || seenAt === undefined ? 'waiting' : 'over'),
      (error) => {
        console.error('[ormelo:ui] looking for what is here of the account failed', error)
        decide('over')
      },
    )
    return stop
  })
  return arrival
}
