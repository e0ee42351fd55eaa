import { expect, it } from 'vitest'
import type { DiscoveredDevice } from '#core/devices/records.ts'
import { puckDevice } from '../testing/test-devices.ts'
import {
  type NearbyFacts,
  nearbyCards,
  puckPairingNote,
  rememberDevices,
  signalStrength,
} from './nearby-cards.ts'

const trainer: DiscoveredDevice = { id: 'trainer', rssi: -50, kinds: ['trainer'], name: 'Kestrel' }
const right: DiscoveredDevice = { id: 'right', rssi: -75, kinds: ['controller'], side: 'right' }
const left: DiscoveredDevice = { id: 'left', rssi: -58, kinds: ['controller'], side: 'left' }
const nothing: NearbyFacts = {
  paired: [],
  pendingIds: new Set(),
  forgettingIds: new Set(),
  errors: new Map(),
}

it('lists the pucks of a Click as one card, as far as the less finished of them', () => {
  const click = (facts: Partial<NearbyFacts>) => {
    const cards = nearbyCards([right, trainer, left], { ...nothing, ...facts })
    expect(cards.map(({ device }) => device.id)).toEqual(['right', 'trainer'])
    return cards[0]!
  }
  const errors = new Map([['right', 'No answer.']])
  const both = [puckDevice('left'), puckDevice('right')]
  expect(click({}).device).toMatchObject({ name: 'Zwift Click', rssi: -58 })
  expect(click({ paired: [puckDevice('right')] }).state.kind).toBe('notPaired')
  expect(click({ errors }).state).toEqual({ kind: 'failed', message: 'No answer.' })
  expect(click({ errors, pendingIds: new Set(['left']) }).state.kind).toBe('pairing')
  expect(click({ paired: both }).state).toMatchObject({ kind: 'paired', paired: { id: 'right' } })
})

it('leads from one puck to the other', () => {
  const isPaired = ({ id }: DiscoveredDevice) => id === 'right'
  expect([
    puckPairingNote([right, left], () => false),
    puckPairingNote([left, right], isPaired),
    puckPairingNote([left, right], () => true),
    puckPairingNote([right], isPaired),
    puckPairingNote([left], isPaired),
  ]).toEqual([
    'Both pucks found.',
    'Button puck paired. Pair the arrow puck too.',
    undefined,
    'Button puck paired. Press any button on the arrow puck to add it too.',
    'Arrow puck found. Press any button on the button puck so it is found too.',
  ])
})

it('keeps what a later scan misses, and the last word of what it hears again', () => {
  const seen = rememberDevices([], [trainer, right])
  expect(rememberDevices(seen, [right])).toBe(seen)
  expect(rememberDevices(seen, [{ ...right, rssi: -40 }, left]).map(({ id, rssi }) => [id, rssi])).toEqual([
    ['trainer', -50],
    ['right', -40],
    ['left', -58],
  ])
  expect([-60, -61, -80, -81].map((rssi) => signalStrength(rssi).bars)).toEqual([4, 3, 2, 1])
})
