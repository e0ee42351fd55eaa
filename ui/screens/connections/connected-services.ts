import type { ServiceOf } from '#core/contract/account-calls.ts'
import type { IntegrationProvider } from '#core/contract/records/integration-records.ts'

type Operation = keyof ServiceOf<'integrations'>

interface ConnectedService {
  readonly name: string
  /** Asks for the address at which the rider grants access in their own browser. */
  readonly link?: Operation
  /** Signs in with the rider's own password there. */
  readonly signIn?: Operation
  readonly check?: Operation
  readonly disconnect: Operation
  /** Its end takes nights along, and its news may be some. */
  readonly sendsNights: boolean
  /** What disconnecting means. */
  readonly ended: string
}

/** What can be asked of each service, each by the name of its operation. */
export const connectedServices = {
  strava: {
    name: 'Strava',
    link: 'linkStrava',
    disconnect: 'disconnectStrava',
    sendsNights: false,
    ended: 'Ride imports and uploads will stop. Rides already in either app stay there.',
  },
  wahoo: {
    name: 'Wahoo',
    link: 'linkWahoo',
    check: 'checkWahoo',
    disconnect: 'disconnectWahoo',
    sendsNights: false,
    ended: 'New rides will no longer come in from Wahoo. Rides that already came in stay.',
  },
  garmin: {
    name: 'Garmin',
    link: 'linkGarmin',
    disconnect: 'disconnectGarmin',
    sendsNights: true,
    ended:
      'New rides and nights will no longer come in from Garmin. Rides and nights that already came in stay.',
  },
  eight_sleep: {
    name: 'Eight Sleep',
    signIn: 'connectEightSleep',
    check: 'checkEightSleep',
    disconnect: 'disconnectEightSleep',
    sendsNights: true,
    ended: 'New nights will no longer come in from your Pod. Nights that already came in stay.',
  },
  oura: {
    name: 'Oura',
    link: 'linkOura',
    check: 'checkOura',
    disconnect: 'disconnectOura',
    sendsNights: true,
    ended: 'New nights will no longer come in from your ring. Nights that already came in stay.',
  },
  sleep_number: {
    name: 'Sleep Number',
    signIn: 'connectSleepNumber',
    check: 'checkSleepNumber',
    disconnect: 'disconnectSleepNumber',
    sendsNights: true,
    ended: 'New nights will no longer come in from Sleep Number. Nights that already came in stay.',
  },
} as const satisfies Readonly<Record<IntegrationProvider, ConnectedService>>

/** The services that offer what the key names. */
export type ProviderWith<Key extends 'link' | 'signIn' | 'check'> = {
  [Provider in IntegrationProvider]: Key extends keyof (typeof connectedServices)[Provider] ? Provider : never
}[IntegrationProvider]
