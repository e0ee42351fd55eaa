import { givenDays } from '#core/schedule/usual-week.ts'
import { useObservableValue } from '../../../kit/hooks/use-observable-value.ts'
import { useOperations } from '../../../kit/operations/use-operations.ts'
import { useAreLoaded } from '../../../parts/services/use-are-loaded.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import { useWay } from '../../../parts/way/way.ts'
import { hasRunFirstRun, setupKey, setupPhrases, setupStepsLeft } from './setup-steps.ts'

/** What the rider still has to set up, and the ways to get on with it. */
export interface Setup {
  readonly phrases: readonly string[]
  readonly action: string
  readonly onAction: (() => void) | undefined
  /** The rider does without a goal and a plan, where one of them is left. */
  readonly onPickOwn: (() => void) | undefined
  readonly onHide: () => void
  readonly error: string | undefined
  readonly dismissError: () => void
}

/** Nothing while nothing is left, and until enough is known. */
export function useSetup(hasRidden: boolean): Setup | undefined {
  const { onboarding, goals, schedule, week, baseline } = usePlatform()
  const way = useWay()
  const { run, errorOf, dismiss } = useOperations<'setup'>()
  const isKnown = useAreLoaded(onboarding, goals, week)
  const state = useObservableValue(onboarding.state)
  const { main } = useObservableValue(goals.year)
  const plan = useObservableValue(schedule.active)
  const slots = useObservableValue(week.week)
  const choice = useObservableValue(baseline.choice)
  const facts = {
    rides: hasRidden,
    fitness: choice.path !== undefined,
    goal: main !== undefined,
    schedule: givenDays(slots).length > 0,
    plan: plan !== undefined,
  }
  const left = setupStepsLeft(facts, state)
  const [first] = left
  if (!isKnown || !first) return undefined

  const hasGoalLeft = left.includes('goal')
  const isAgain = hasRunFirstRun(state)
  const openPlans = way.to({ screen: 'plans' })
  const openGoal = way.to({ screen: 'goal' })
  const goOn = () => {
    switch (first) {
      case 'plan':
        return openPlans
      case 'goal':
        return way.to({ screen: 'firstRun', step: 'goal' })
      case 'schedule':
        return way.to({ screen: 'firstRun', step: 'days' })
      default:
        return way.to({ screen: 'firstRun', step: 'doors' })
    }
  }
  const save = (operation: string, failure: string, work: () => Promise<void>) => () => {
    void run({ key: 'setup', operation, failure }, work)
  }
  return {
    phrases: setupPhrases(left),
    action: isAgain ? 'Continue' : hasGoalLeft ? 'Set a goal' : 'Pick a plan',
    onAction: isAgain ? goOn() : hasGoalLeft ? openGoal : openPlans,
    onPickOwn:
      hasGoalLeft || left.includes('plan')
        ? save('pickOwnRides', 'Couldn’t save your answer', onboarding.pickOwnRides)
        : undefined,
    onHide: save('hideSetupLine', 'Couldn’t put the line away', () =>
      onboarding.hideSetupLine(setupKey(left)),
    ),
    error: errorOf('setup'),
    dismissError: () => dismiss('setup'),
  }
}
