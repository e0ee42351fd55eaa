import { expect, it } from 'vitest'
import type { SessionState } from '#core/contract/records/session-state.ts'
import { type Arrival, endsArrival, type GateFace, gateFace } from './account-gate.ts'

const device: SessionState = {
  state: 'device',
  device: { id: 'dac_1', installId: 'ins_1', createdAt: '2026-10-07T10:00:00.000Z' },
}
const signedIn = {
  state: 'signedIn',
  user: { id: 'usr_1', email: 'rider@example.com', createdAt: '2026-10-07T10:00:00.000Z' },
} as const

it('lets in whoever has an account open', () => {
  const cases: [SessionState, GateFace, requested?: boolean, arrival?: Arrival][] = [
    [{ state: 'loading' }, 'nothing'],
    [{ state: 'signedOut' }, 'signIn'],
    [device, 'app'],
    [device, 'signIn', true],
    [signedIn, 'app'],
    [signedIn, 'nothing', false, 'unknown'],
    [signedIn, 'arriving', false, 'waiting'],
    [{ ...signedIn, lapsed: 'expired' }, 'app'],
  ]
  for (const [session, face, signInRequested = false, arrival = 'over'] of cases) {
    expect(gateFace({ session, signInRequested, arrival, canRide: true })).toBe(face)
  }
})

it('welcomes who was never signed in where nobody can ride', () => {
  const face = (session: SessionState) =>
    gateFace({ session, signInRequested: false, arrival: 'over', canRide: false })
  expect(face({ state: 'signedOut' })).toBe('welcome')
  expect(face({ state: 'signedOut', email: 'rider@example.com' })).toBe('signIn')
  expect(face({ state: 'signedOut', expired: true })).toBe('signIn')
})

it('waits for an account only while it can still come', () => {
  expect(endsArrival({ state: 'idle' })).toBe(false)
  expect(endsArrival({ state: 'syncing', phase: 'catalog' })).toBe(false)
  expect(endsArrival({ state: 'idle', lastSyncedAt: '2026-10-07T10:00:00.000Z' })).toBe(true)
  for (const state of ['offline', 'needsSignIn', 'signedOut'] as const)
    expect(endsArrival({ state })).toBe(true)
  expect(endsArrival({ state: 'error', message: 'No.' })).toBe(true)
})
