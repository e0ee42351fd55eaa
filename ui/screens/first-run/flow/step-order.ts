import { type FirstRunStep, firstRunSteps } from '#core/contract/records/athlete-records.ts'
import type { FirstRunLook } from '#platform/first-run-look.ts'

/** A step of the first run in either look. The first two are the stage's own, and are stored as `open`. */
export type StepName = 'welcome' | 'intro' | FirstRunStep

/** What the order of the steps depends on. */
export interface RunFacts {
  readonly canRide: boolean
  readonly signedIn: boolean
  /** Without a server there is no account to make. */
  readonly hasServer: boolean
  /** The rider chose to ride first and to plan after. */
  readonly rideFirst: boolean
  readonly trainerLater: boolean
  /** The first ride is ridden. */
  readonly rode: boolean
  /** The run had ended: the rider came back for what they had set aside. */
  readonly afterRun: boolean
}

/** Which answers are there already. */
export type SetupDone = Readonly<Record<'trainer' | 'check' | 'goal' | 'days' | 'doors', boolean>>

export function stepOrder(look: FirstRunLook, facts: RunFacts): readonly StepName[] {
  return look === 'stage' ? stageSteps(facts) : classicSteps(facts)
}

function stageSteps(facts: RunFacts): readonly StepName[] {
  if (facts.afterRun) return ['goal', 'days']
  if (!facts.canRide) return ['welcome', ...stepsWithoutRiding(facts)]
  if (facts.trainerLater) return ['welcome', 'intro', 'goal', 'days', 'doors']
  const plan = facts.rideFirst ? [] : (['goal', 'days'] as const)
  return ['welcome', 'intro', 'trainer', 'check', ...plan, 'doors', 'firstRide']
}

function classicSteps(facts: RunFacts): readonly StepName[] {
  if (!facts.canRide) return stepsWithoutRiding(facts)
  const open = facts.signedIn ? [] : (['open'] as const)
  if (facts.trainerLater) return [...open, 'trainer', ...stepsWithoutRiding(facts)]
  const plan = ['goal', 'days'] as const
  const ride = ['doors', 'firstRide', 'afterRide'] as const
  const questions = facts.rideFirst ? [...ride, ...plan] : [...plan, ...ride]
  return [...open, 'trainer', 'check', ...questions, 'week', ...accountStep(facts), 'strava']
}

function stepsWithoutRiding(facts: RunFacts): readonly StepName[] {
  return [...accountStep(facts), 'goal', 'days', 'doors', 'week', 'ready']
}

function accountStep({ signedIn, hasServer }: RunFacts): readonly StepName[] {
  return signedIn || !hasServer ? [] : ['account']
}

/** The name that a step is stored under. */
export function storedStepOf(step: StepName): FirstRunStep {
  return step === 'welcome' || step === 'intro' ? 'open' : step
}

/** The step of an order that a stored one stands for: itself, else the next later one, else the last. */
export function stepFor(wanted: FirstRunStep, order: readonly StepName[]): StepName {
  const place = (step: StepName) => firstRunSteps.indexOf(storedStepOf(step))
  const from = firstRunSteps.indexOf(wanted)
  return (
    order.find((step) => place(step) === from) ?? order.find((step) => place(step) > from) ?? order.at(-1)!
  )
}

/** Where a run goes on: at the wanted step, or at the first question before it that has no answer yet. */
export function startStep(wanted: StepName, order: readonly StepName[], done: SetupDone): StepName {
  const before = order.slice(0, order.indexOf(wanted))
  return before.find((step) => step in done && !done[step as keyof SetupDone]) ?? wanted
}

const stepsAfterTrainer: Readonly<Record<FirstRunLook, readonly StepName[]>> = {
  stage: ['goal', 'days', 'doors'],
  classic: ['goal', 'days', 'doors', 'week', 'account', 'ready'],
}

/** Whoever got that far without a trainer had put it off. */
export function hadPutTrainerOff(
  look: FirstRunLook,
  wanted: FirstRunStep | undefined,
  done: SetupDone,
): boolean {
  return wanted !== undefined && stepsAfterTrainer[look].includes(wanted) && !done.trainer && !done.check
}

/** Nothing after the last. */
export function nextStep(
  current: StepName,
  order: readonly StepName[],
  { rode }: Pick<RunFacts, 'rode'>,
): StepName | undefined {
  // the first ride's questions lie behind a rider who planned after it
  if (current === 'days' && rode && order.includes('afterRide')) return 'week'
  return order[order.indexOf(current) + 1]
}

/** Nothing before the first. */
export function previousStep(current: StepName, order: readonly StepName[]): StepName | undefined {
  return order[order.indexOf(current) - 1]
}

const ridingBar: readonly StepName[] = [
  'welcome',
  'intro',
  'trainer',
  'check',
  'goal',
  'days',
  'doors',
  'firstRide',
]
const planningBar: readonly StepName[] = ['welcome', 'account', 'goal', 'days', 'doors', 'week', 'ready']

/** From 0 to 1. Steps that a rider skips leave the others where they are. */
export function stageProgress(current: StepName, order: readonly StepName[]): number {
  const bar = order.includes('week') ? planningBar : ridingBar
  const index = bar.indexOf(current)
  return index < 0 ? 0 : (index + 0.5) / bar.length
}
