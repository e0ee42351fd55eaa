import { expect, it } from 'vitest'
import type { OnboardingState } from '#core/contract/records/athlete-records.ts'
import { createPageServices } from '#platform/create-page-services.ts'
import { appInfo, createTestPage, deviceSession } from '#platform/testing/test-page.ts'
import { createNavigation } from '../parts/way/navigation.ts'
import { isRiderKnown, mayOpenFirstRun, openFirstRunWhenNew } from './first-run-opening.ts'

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

it('shows the first screen when the week can’t be read', async () => {
  const { bridge } = createTestPage({
    'rides:history': () => {
      throw new Error('The disk is gone')
    },
  })
  const services = createPageServices(bridge, appInfo, deviceSession)
  const page = {
    history: { state: undefined, pushState() {}, replaceState() {}, go() {} },
    location: { hash: '' },
    addEventListener() {},
    removeEventListener() {},
  }
  const navigation = createNavigation(page)
  await openFirstRunWhenNew(services, navigation)
  expect(services.week.loadError.get()).toContain('The disk is gone')
  expect(navigation.route.get()).toEqual({ screen: 'home' })
})
