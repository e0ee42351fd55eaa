import type { ServiceOf } from '#core/contract/account-calls.ts'
import type { Integration, IntegrationProvider } from '#core/contract/records/integration-records.ts'
import type { CardIdentity } from './cards/IntegrationCard.tsx'

type Operation = keyof ServiceOf<'integrations'>

export interface ConnectedService extends Omit<CardIdentity, 'id'> {
  /** Asks for the address at which the rider grants access in their own browser. */
  readonly link?: Operation
  /** Signs in with the rider's own password there. */
  readonly signIn?: Operation
  readonly check?: Operation
  readonly disconnect: Operation
  /** Its end takes nights along, and its news may be some. */
  readonly sendsNights: boolean
  /** Said in place of that alone. */
  readonly notConnected?: string
  /** What became of a connection that the service has ended, when the server says no more. */
  readonly revoked: string
  /** What disconnecting means. */
  readonly ended: string
}

/** What can be asked of each service, each by the name of its operation, and what stands on its card. */
export const connectedServices = {
  strava: {
    name: 'Strava',
    mark: 'S',
    brand: 'strava',
    summary: 'Bring rides in from Strava and send rides you record in Ormelo.',
    link: 'linkStrava',
    disconnect: 'disconnectStrava',
    sendsNights: false,
    revoked: 'Strava disconnected Ormelo. Rides saved since have not been sent.',
    ended: 'Ride imports and uploads will stop. Rides already in either app stay there.',
  },
  wahoo: {
    name: 'Wahoo',
    mark: 'W',
    brand: 'wahoo',
    summary: 'Brings in the rides your ELEMNT and the Wahoo app record, as soon as Wahoo has them.',
    link: 'linkWahoo',
    check: 'checkWahoo',
    disconnect: 'disconnectWahoo',
    sendsNights: false,
    revoked: 'Wahoo stopped letting Ormelo get your rides. Connect again to bring new ones in.',
    ended: 'New rides will no longer come in from Wahoo. Rides that already came in stay.',
  },
  garmin: {
    name: 'Garmin',
    mark: 'G',
    summary: 'Brings in your rides and your nights of sleep from Garmin, each time your Garmin syncs.',
    link: 'linkGarmin',
    disconnect: 'disconnectGarmin',
    sendsNights: true,
    notConnected:
      'Not connected. Garmin starts sending the day you connect; for earlier rides, export the files from Garmin Connect and add them to Ormelo.',
    revoked: 'Garmin stopped sharing with Ormelo. Reconnect to start again.',
    ended:
      'New rides and nights will no longer come in from Garmin. Rides and nights that already came in stay.',
  },
  eight_sleep: {
    name: 'Eight Sleep',
    mark: '8',
    brand: 'eight-sleep',
    summary: 'Brings in last night’s sleep, heart rate variability and resting heart rate from your Pod.',
    signIn: 'connectEightSleep',
    check: 'checkEightSleep',
    disconnect: 'disconnectEightSleep',
    sendsNights: true,
    revoked: 'Eight Sleep stopped accepting your password. Connect again to keep your nights coming.',
    ended: 'New nights will no longer come in from your Pod. Nights that already came in stay.',
  },
  oura: {
    name: 'Oura',
    mark: 'O',
    summary:
      'Brings in your nights from your ring: sleep, heart rate, heart rate variability, breathing and readiness.',
    link: 'linkOura',
    check: 'checkOura',
    disconnect: 'disconnectOura',
    sendsNights: true,
    revoked: 'Oura stopped letting Ormelo get your data. Connect again to keep it coming.',
    ended: 'New nights will no longer come in from your ring. Nights that already came in stay.',
  },
  sleep_number: {
    name: 'Sleep Number',
    mark: 'S',
    summary: 'Brings in last night’s sleep, heart rate and breathing from your bed.',
    signIn: 'connectSleepNumber',
    check: 'checkSleepNumber',
    disconnect: 'disconnectSleepNumber',
    sendsNights: true,
    revoked: 'Sleep Number no longer takes your saved password. Reconnect to bring in new nights.',
    ended: 'New nights will no longer come in from Sleep Number. Nights that already came in stay.',
  },
} as const satisfies Readonly<Record<IntegrationProvider, ConnectedService>>

/** The services that offer what the key names. */
export type ProviderWith<Key extends 'link' | 'signIn' | 'check'> = {
  [Provider in IntegrationProvider]: Key extends keyof (typeof connectedServices)[Provider] ? Provider : never
}[IntegrationProvider]

export function offers<Key extends 'link' | 'signIn' | 'check'>(
  provider: IntegrationProvider,
  key: Key,
): provider is ProviderWith<Key> {
  return key in connectedServices[provider]
}

/** The server still fetches what the service has from before it was connected. */
export function isFetchingFirst(link: Integration): boolean {
  const { provider, canImport, lastCheckedAt, historyReadAt, lastError, revokedAt } = link
  if (lastError || revokedAt) return false
  switch (provider) {
    case 'strava':
      return canImport === true && !lastCheckedAt
    case 'wahoo':
      return !historyReadAt
    case 'oura':
      return !lastCheckedAt
    default:
      return false
  }
}
