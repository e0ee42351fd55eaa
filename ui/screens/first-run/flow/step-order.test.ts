import { expect, it } from 'vitest'
import {
  hadPutTrainerOff,
  nextStep,
  previousStep,
  type RunFacts,
  type SetupDone,
  stageProgress,
  startStep,
  stepFor,
  stepOrder,
} from './step-order.ts'

const rider: RunFacts = {
  canRide: true,
  signedIn: false,
  hasServer: true,
  rideFirst: false,
  trainerLater: false,
  rode: false,
  afterRun: false,
}
const nothing: SetupDone = { trainer: false, check: false, goal: false, days: false, doors: false }
const withTrainer = { ...nothing, trainer: true }

it('orders the steps by what the rider can and wants to do', () => {
  const cases: [Parameters<typeof stepOrder>[0], Partial<RunFacts>, string][] = [
    ['stage', {}, 'welcome intro trainer check goal days doors firstRide'],
    ['stage', { rideFirst: true }, 'welcome intro trainer check doors firstRide'],
    ['stage', { trainerLater: true }, 'welcome intro goal days doors'],
    ['stage', { canRide: false }, 'welcome account goal days doors week ready'],
    ['stage', { afterRun: true }, 'goal days'],
    ['classic', {}, 'open trainer check goal days doors firstRide afterRide week account strava'],
    ['classic', { signedIn: true }, 'trainer check goal days doors firstRide afterRide week strava'],
    [
      'classic',
      { rideFirst: true },
      'open trainer check doors firstRide afterRide goal days week account strava',
    ],
    ['classic', { canRide: false, hasServer: false }, 'goal days doors week ready'],
    ['classic', { trainerLater: true, hasServer: false }, 'open trainer goal days doors week ready'],
  ]
  for (const [look, facts, steps] of cases) {
    expect(stepOrder(look, { ...rider, ...facts }).join(' ')).toBe(steps)
  }
})

it('goes on at the first question without an answer, and without a trainer where it was put off', () => {
  const stage = stepOrder('stage', rider)
  expect(startStep(stepFor('goal', stage), stage, withTrainer)).toBe('check')
  expect(startStep(stepFor('open', stage), stage, nothing)).toBe('welcome')
  expect(startStep(stepFor('strava', stage), stage, { ...withTrainer, check: true })).toBe('goal')
  expect(hadPutTrainerOff('stage', 'goal', nothing)).toBe(true)
  expect(hadPutTrainerOff('stage', 'goal', withTrainer)).toBe(false)
  expect(hadPutTrainerOff('stage', 'check', nothing)).toBe(false)

  const signedIn = stepOrder('classic', { ...rider, signedIn: true })
  expect(stepFor('account', signedIn)).toBe('strava')
})

it('moves through the order to its end', () => {
  const stage = stepOrder('stage', rider)
  expect(previousStep('welcome', stage)).toBeUndefined()
  expect(nextStep('firstRide', stage, rider)).toBeUndefined()
  const ridden = { ...rider, rideFirst: true, rode: true }
  expect(nextStep('days', stepOrder('classic', { ...ridden, rideFirst: false }), ridden)).toBe('week')
  const later = stepOrder('stage', { ...rider, trainerLater: true })
  expect(later.map((step) => Math.round(stageProgress(step, later) * 100))).toEqual([6, 19, 56, 69, 81])
})
