import type { OnboardingState, RunStep } from '#core/contract/records/athlete-records.ts'

type SetupStep = Exclude<RunStep, 'ride'>

const phrases: Readonly<Record<SetupStep, string>> = {
  rides: 'your rides',
  fitness: 'your fitness',
  goal: 'your goal',
  schedule: 'your schedule',
  plan: 'your plan',
}
const steps = Object.keys(phrases) as readonly SetupStep[]

/** What the rider has by now, however they came to it. */
export type SetupFacts = Readonly<Record<SetupStep, boolean>>

export function hasRunFirstRun(state: OnboardingState): boolean {
  return [state.firstRunStep, state.firstRunEndedAt, state.runStep, state.runEndedAt].some(Boolean)
}

/** What is still to be set up: what the rider put off, and for who was never asked, a goal and a plan. */
export function setupStepsLeft(facts: SetupFacts, state: OnboardingState): readonly SetupStep[] {
  const neverAsked = !hasRunFirstRun(state)
  const left = steps.filter((step) => {
    const isPlanning = step === 'goal' || step === 'plan'
    const isDone = facts[step] || state.stepsDone?.[step] || (isPlanning && state.picksOwnRides)
    return !isDone && (state.setAside?.[step] !== undefined || (isPlanning && neverAsked))
  })
  return state.setupHiddenFor === setupKey(left) ? [] : left
}

/** Hiding the line counts for these very steps. */
export function setupKey(left: readonly SetupStep[]): string {
  return left.join(',')
}

export function setupPhrases(left: readonly SetupStep[]): readonly string[] {
  return left.map((step) => phrases[step])
}
