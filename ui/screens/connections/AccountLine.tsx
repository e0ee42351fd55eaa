import { Button } from '../../kit/Button.tsx'
import { InfoCard } from '../../kit/InfoCard.tsx'
import { Notice } from '../../kit/Notice.tsx'
import { usePlatform } from '../../parts/services/use-platform.tsx'
import { ConnectionNeededNotice } from '../../parts/sign-in/ConnectionNeededNotice.tsx'
import { KeepRidesPrompt } from '../../parts/sign-in/KeepRidesPrompt.tsx'
import { SignInAgain } from '../../parts/sign-in/SignInAgain.tsx'
import type { Connections } from './use-connections.ts'

/** What the rider's session allows: all connections, or those that need no account. */
export type AccountVariant = 'device' | 'lapsed' | 'open'

/** Why the services are not all here. */
export function AccountLine(props: { readonly account: AccountVariant; readonly connections: Connections }) {
  const { account, connections } = props
  const { info } = usePlatform()
  if (account === 'device') {
    if (!info.hasServer) return <ConnectionNeededNotice />
    return (
      <KeepRidesPrompt
        title="You need an account to connect"
        description="With an account, you can connect Wahoo, Garmin, Strava and a sleep tracker."
        trackAs="connections-sign-in"
      />
    )
  }
  if (account === 'lapsed') {
    return (
      <InfoCard
        title="Sign in again to see your connections"
        actions={
          <SignInAgain
            trigger={(open) => (
              <Button data-track="connections-sign-in-again" onClick={open}>
                Sign in
              </Button>
            )}
          />
        }
      />
    )
  }
  if (!connections.failure) return null
  return (
    <Notice tone="warning" title="Can’t reach Ormelo’s server" onRetry={() => void connections.load()}>
      Connecting and checking need it. {connections.failure}
    </Notice>
  )
}
