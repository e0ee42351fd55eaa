import type { SessionState, SyncStatus } from '#core/contract/records/session-state.ts'

export type GateFace = 'nothing' | 'welcome' | 'signIn' | 'arriving' | 'app'

interface GateFacts {
  readonly session: SessionState
  /** The rider asked for the sign-in screen from the device account. */
  readonly signInRequested: boolean
  readonly arrival: Arrival
  readonly canRide: boolean
}

/** Whether a signed-in account still has to be brought to this computer. */
export type Arrival = 'unknown' | 'waiting' | 'over'

export function gateFace({ session, signInRequested, arrival, canRide }: GateFacts): GateFace {
  switch (session.state) {
    case 'loading':
      return 'nothing'
    case 'signedOut':
      // whoever was signed in needs no welcome
      return canRide || session.email || session.expired ? 'signIn' : 'welcome'
    case 'device':
      return signInRequested ? 'signIn' : 'app'
    case 'signedIn':
      return ({ unknown: 'nothing', waiting: 'arriving', over: 'app' } as const)[arrival]
  }
}

/** Nobody is locked out: whatever keeps the account from coming ends the wait too. */
export function endsArrival(status: SyncStatus): boolean {
  return (
    ('lastSyncedAt' in status && status.lastSyncedAt !== undefined) ||
    !['idle', 'syncing'].includes(status.state)
  )
}
