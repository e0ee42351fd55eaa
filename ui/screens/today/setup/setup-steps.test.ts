import { expect, it } from 'vitest'
import type { OnboardingState } from '#core/contract/records/athlete-records.ts'
import { type SetupFacts, setupStepsLeft } from './setup-steps.ts'

const at = '2026-10-07T10:00:00.000Z'
const nothing: SetupFacts = { rides: false, fitness: false, goal: false, schedule: false, plan: false }

it('asks for what was put off, and a rider who was never asked for a goal and a plan', () => {
  const rodeFirst: OnboardingState = { firstRunEndedAt: at, setAside: { goal: at, schedule: at } }
  const cases: [OnboardingState, Partial<SetupFacts>, string][] = [
    [{}, {}, 'goal,plan'],
    [{}, { goal: true }, 'plan'],
    [{ picksOwnRides: true }, {}, ''],
    [{ setupHiddenFor: 'goal,plan' }, {}, ''],
    [{ setupHiddenFor: 'goal,plan' }, { goal: true }, 'plan'],
    [{ firstRunEndedAt: at }, {}, ''],
    [rodeFirst, {}, 'goal,schedule'],
    [{ ...rodeFirst, picksOwnRides: true }, {}, 'schedule'],
    [{ ...rodeFirst, stepsDone: { schedule: at } }, {}, 'goal'],
    [rodeFirst, { goal: true, schedule: true }, ''],
  ]
  for (const [state, facts, left] of cases) {
    expect(setupStepsLeft({ ...nothing, ...facts }, state).join(), JSON.stringify(state)).toBe(left)
  }
})
