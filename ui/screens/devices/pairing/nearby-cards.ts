import type { DiscoveredDevice, PairedDevice, PeripheralId } from '#core/devices/records.ts'
import { isPuck } from '#core/devices/roles.ts'
import type { StatusTone } from '../../../kit/StatusChip.tsx'
import { otherPuckWord, puckName } from '../pucks.ts'

export type NearbyState =
  | {
      readonly kind: 'paired'
      readonly paired: PairedDevice
      readonly forgetting: boolean
      /** Why it could not be forgotten. */
      readonly message?: string | undefined
    }
  | { readonly kind: 'pairing' }
  | { readonly kind: 'failed'; readonly message: string }
  | { readonly kind: 'notPaired' }

/** What is known of the devices around, each by its id. */
export interface NearbyFacts {
  readonly paired: readonly PairedDevice[]
  readonly pendingIds: ReadonlySet<PeripheralId>
  readonly forgettingIds: ReadonlySet<PeripheralId>
  readonly errors: ReadonlyMap<PeripheralId, string>
}

/** One device, or the pucks of a Click, which are paired together. */
export interface NearbyCard {
  readonly device: DiscoveredDevice
  readonly state: NearbyState
  readonly pucks?: readonly DiscoveredDevice[]
}

interface Signal {
  readonly bars: 1 | 2 | 3 | 4
  readonly word: string
}

export const stateChips: Readonly<
  Record<NearbyState['kind'], { readonly tone: StatusTone; readonly word: string }>
> = {
  paired: { tone: 'settled', word: 'Paired' },
  pairing: { tone: 'working', word: 'Pairing' },
  failed: { tone: 'problem', word: 'Couldn’t pair' },
  notPaired: { tone: 'quiet', word: 'Not paired' },
}

export function nearbyCards(devices: readonly DiscoveredDevice[], facts: NearbyFacts): readonly NearbyCard[] {
  const pucks = devices.filter(isPuck)
  return devices.flatMap((device): readonly NearbyCard[] => {
    if (!isPuck(device)) return [{ device, state: nearbyState(device.id, facts) }]
    return device === pucks[0] ? [{ device: clickOf(pucks), state: clickState(pucks, facts), pucks }] : []
  })
}

/** Every device seen so far in the order in which they came, as each was last heard. */
export function rememberDevices(
  seen: readonly DiscoveredDevice[],
  discovered: readonly DiscoveredDevice[],
): readonly DiscoveredDevice[] {
  const byId = new Map(seen.map((device) => [device.id, device]))
  if (discovered.every((device) => byId.get(device.id) === device)) return seen
  for (const device of discovered) byId.set(device.id, device)
  return [...byId.values()]
}

export function signalStrength(rssi: number): Signal {
  if (rssi >= -60) return { bars: 4, word: 'Strong signal' }
  if (rssi >= -70) return { bars: 3, word: 'Good signal' }
  return rssi >= -80 ? { bars: 2, word: 'OK signal' } : { bars: 1, word: 'Weak signal' }
}

/** How far a Click is paired and how to find its other puck; nothing once both are. */
export function puckPairingNote(
  pucks: readonly DiscoveredDevice[],
  isPaired: (puck: DiscoveredDevice) => boolean,
): string | undefined {
  const paired = pucks.find(isPaired)
  const [only] = pucks
  if (pucks.length > 1) {
    if (pucks.every(isPaired)) return undefined
    if (!paired) return 'Both pucks found.'
    return `${puckName(paired.side)} paired. Pair the ${otherPuckWord(paired.side)} too.`
  }
  const name = puckName(only?.side)
  const other = otherPuckWord(only?.side)
  return paired
    ? `${name} paired. Press any button on the ${other} to add it too.`
    : `${name} found. Press any button on the ${other} so it is found too.`
}

function nearbyState(id: PeripheralId, facts: NearbyFacts): NearbyState {
  const paired = facts.paired.find((device) => device.id === id)
  const message = facts.errors.get(id)
  if (paired) return { kind: 'paired', paired, forgetting: facts.forgettingIds.has(id), message }
  if (facts.pendingIds.has(id)) return { kind: 'pairing' }
  return message === undefined ? { kind: 'notPaired' } : { kind: 'failed', message }
}

function clickOf(pucks: readonly DiscoveredDevice[]): DiscoveredDevice {
  const first = pucks[0]!
  return {
    ...first,
    name: first.name ?? 'Zwift Click',
    rssi: Math.max(...pucks.map(({ rssi }) => rssi)),
  }
}

function clickState(pucks: readonly DiscoveredDevice[], facts: NearbyFacts): NearbyState {
  const states = pucks.map(({ id }) => nearbyState(id, facts))
  const unfinished = (['pairing', 'failed', 'notPaired'] as const)
    .map((kind) => states.find((state) => state.kind === kind))
    .find((state) => state !== undefined)
  const paired = states.filter((state) => state.kind === 'paired')
  return unfinished ?? paired.find((state) => state.paired.roles.length > 0) ?? paired[0]!
}
