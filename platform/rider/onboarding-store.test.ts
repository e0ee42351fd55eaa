import { expect, it } from 'vitest'
import type { OnboardingState } from '#core/contract/records/athlete-records.ts'
import { createFakeClock } from '#core/testing/fake-clock.ts'
import { createPageServices } from '../create-page-services.ts'
import { appInfo, createTestPage, signedInSession } from '../testing/test-page.ts'

const earlier = '2026-10-01T10:00:00.000Z'
const now = '2026-10-07T10:00:00.000Z'

function open(state: OnboardingState, isNewHere = true) {
  const page = createTestPage()
  page.account.settings.set('athlete.onboarding', state).set('onboarding.newHere', isNewHere)
  const { onboarding } = createPageServices(page.bridge, appInfo, signedInSession, createFakeClock())
  return { ...page, onboarding, stored: () => page.account.settings.get('athlete.onboarding') }
}

it('a new rider goes on where they stopped', async () => {
  const cases: [OnboardingState, unknown][] = [
    [{}, { fresh: true }],
    [{ seenAt: earlier }, undefined],
    [
      { firstRunStep: 'days', seenAt: earlier },
      { step: 'days', fresh: false },
    ],
    [{ firstRunStep: 'days', firstRunEndedAt: earlier }, undefined],
    [{ runStep: 'schedule' }, { step: 'days', fresh: false }],
    [{ runStep: 'schedule', runEndedAt: earlier }, undefined],
  ]
  for (const [state, resume] of cases) {
    expect(await open(state).onboarding.openRun('v2'), JSON.stringify(state)).toEqual(resume)
    expect(await open(state, false).onboarding.openRun('v2')).toBeUndefined()
  }
  expect(await open({}).onboarding.openRun('none')).toBeUndefined()
  expect(await open({}).onboarding.runToOpen()).toEqual({ step: 'rides', fresh: true })
  expect(await open({ runStep: 'goal' }).onboarding.runToOpen()).toEqual({ step: 'goal', fresh: false })
})

it('what is known already is not written again', async () => {
  const state: OnboardingState = {
    firstRunStep: 'goal',
    seenAt: earlier,
    runEndedAt: earlier,
    stepsDone: { rides: earlier },
    picksOwnRides: true,
    'seen.rideKeeps': earlier,
  }
  const { onboarding, account, stored } = open(state)
  await onboarding.firstRunAt('goal')
  await onboarding.endRun()
  await onboarding.setAside(['rides'])
  await onboarding.finishStep('rides')
  await onboarding.pickOwnRides()
  await onboarding.firstTimeSeen('rideKeeps')
  await onboarding.keepRunAnswers({ picksOwnRides: true })
  expect(account.written).not.toContain('athlete.onboarding')

  await onboarding.setAside(['rides', 'goal'])
  await onboarding.finishStep('goal')
  await onboarding.firstRunAt('days')
  expect(stored()).toEqual({
    ...state,
    firstRunStep: 'days',
    setAside: {},
    stepsDone: { rides: earlier, goal: now },
  })
  expect(onboarding.state.get()).toEqual(stored())
})

it('answers given at the same time are all kept', async () => {
  const { onboarding, stored } = open({})
  await Promise.all([
    onboarding.keepRunAnswers({ rampTest: 'later' }),
    onboarding.update((state, at) => ({ ...state, door: 'new', doorAt: at })),
    onboarding.keepRunAnswers({ feelAnswer: 9 }).catch(() => undefined),
  ])
  expect(stored()).toEqual({ rampTest: 'later', door: 'new', doorAt: now })
})
