import { expect, it } from 'vitest'
import type { OnboardingState } from '#core/contract/records/athlete-records.ts'
import { isRiderKnown, mayOpenFirstRun } from './first-run-opening.ts'

const at = '2026-10-07T10:00:00.000Z'

it('opens for a new rider, and for one who left it unfinished', () => {
  const cases: [OnboardingState, hasHistory: boolean, opens: boolean][] = [
    [{}, false, true],
    [{}, true, false],
    [{ seenAt: at }, false, false],
    [{ seenAt: at, firstRunStep: 'goal' }, true, true],
    [{ seenAt: at, firstRunStep: 'goal', firstRunEndedAt: at }, true, false],
    [{ seenAt: at, runStep: 'plan' }, true, true],
    [{ seenAt: at, runStep: 'plan', runEndedAt: at }, true, false],
  ]
  for (const [state, hasHistory, opens] of cases) expect(mayOpenFirstRun(state, hasHistory)).toBe(opens)
})

it('waits until the account is here and read', () => {
  const user = { id: 'usr_1', email: 'rider@example.com', createdAt: at }
  const device = { id: 'dac_1', installId: 'ins_1', createdAt: at }
  const read = { onboardingLoaded: true, weekLoaded: true }
  const signedIn = { ...read, session: { state: 'signedIn', user } } as const
  expect(isRiderKnown({ ...signedIn, sync: { state: 'idle' } })).toBe(false)
  expect(isRiderKnown({ ...signedIn, sync: { state: 'offline', lastSyncedAt: at } })).toBe(true)
  const onDevice = { ...read, session: { state: 'device', device }, sync: { state: 'idle' } } as const
  expect(isRiderKnown(onDevice)).toBe(true)
  expect(isRiderKnown({ ...onDevice, weekLoaded: false })).toBe(false)
})
