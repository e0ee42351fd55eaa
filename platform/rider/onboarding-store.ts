import { type Instant, instantOf } from '#core/base/days.ts'
import { observable, type ReadableValue, type Unsubscribe } from '#core/base/observable-value.ts'
import { type Changes, present } from '#core/base/present.ts'
import { isSameData, setChanged } from '#core/base/same-data.ts'
import { serialQueue } from '#core/base/serial-queue.ts'
import type { FirstRunStep, OnboardingState, RunStep } from '#core/contract/records/athlete-records.ts'
import { appSettings, athleteSettings } from '#core/contract/settings/app-settings.ts'
import type { SettingsAccess } from '#core/contract/settings/setting.ts'

/** How far the rider has come with getting started, and where they go on. */
export interface OnboardingStore {
  readonly state: ReadableValue<OnboardingState>
  /** True once the first read has ended, well or badly. */
  readonly loaded: ReadableValue<boolean>
  runToOpen(): Promise<Resume<RunStep> | undefined>
  /** The look `none` never starts a run afresh. */
  openRun(look: string): Promise<Resume<FirstRunStep> | { readonly fresh: true } | undefined>
  firstRunAt(step: FirstRunStep): Promise<void>
  endFirstRun(): Promise<void>
  keepRunAnswers(answers: Changes<OnboardingState>): Promise<void>
  runAt(step: RunStep): Promise<void>
  setAside(steps: readonly RunStep[]): Promise<void>
  finishStep(step: RunStep): Promise<void>
  endRun(): Promise<void>
  hideSetupLine(key: string): Promise<void>
  pickOwnRides(): Promise<void>
  askAboutPlansAgain(): Promise<void>
  firstTimeSeen(name: SeenName): Promise<void>
  /** For the other stores that keep the rider's first answers in the same record. */
  update(rule: OnboardingRule): Promise<void>
}

/** A rule that answers the state it got changes nothing. */
export type OnboardingRule = (state: OnboardingState, now: Instant) => OnboardingState

interface Resume<Step> {
  readonly step: Step
  readonly fresh: boolean
}

type SeenName = keyof OnboardingState extends infer Key
  ? Key extends `seen.${infer Name}`
    ? Name
    : never
  : never

/** Where a getting-started run of older versions goes on in the first run. */
const runStepToFirstRunStep: Readonly<Record<RunStep, FirstRunStep>> = {
  rides: 'doors',
  fitness: 'doors',
  goal: 'goal',
  schedule: 'days',
  plan: 'week',
  ride: 'firstRide',
}

interface OnboardingStoreOptions {
  readonly storage: SettingsAccess
  readonly now: () => number
  /** Hears of a state that changed elsewhere. */
  readonly onExternalChange: (listener: () => void) => Unsubscribe
  readonly onReadError?: (error: unknown) => void
}

export function createOnboardingStore({
  storage,
  now,
  onExternalChange,
  onReadError = (error) => console.error('[onboarding] could not read the first run', error),
}: OnboardingStoreOptions): OnboardingStore {
  const state = observable<OnboardingState>({})
  const loaded = observable(false)
  const inTurn = serialQueue()

  async function read(): Promise<OnboardingState> {
    const stored = await storage.getSetting(athleteSettings.onboarding)
    setChanged(state, stored)
    return stored
  }
  const reload = () => inTurn(read).catch(onReadError)
  void reload().then(() => loaded.set(true))
  onExternalChange(reload)

  /** Each update starts from what is stored: another window or device may have gone on. */
  const update = (rule: OnboardingRule) =>
    inTurn(async () => {
      const before = await storage.getSetting(athleteSettings.onboarding)
      const after = rule(before, instantOf(now()))
      if (!isSameData(before, after)) await storage.setSetting(athleteSettings.onboarding, after)
      setChanged(state, after)
    })

  /** The state of a rider who is new here; nothing for everybody else. */
  const readNewcomer = () =>
    inTurn(async () => {
      const stored = await read()
      return (await storage.getSetting(appSettings.newHere)) === true ? stored : undefined
    })

  return {
    state,
    loaded,
    update,
    async runToOpen() {
      const newcomer = await readNewcomer()
      if (!newcomer || newcomer.runEndedAt) return undefined
      if (newcomer.runStep) return { step: newcomer.runStep, fresh: false }
      return newcomer.seenAt ? undefined : { step: 'rides', fresh: true }
    },
    async openRun(look) {
      const newcomer = await readNewcomer()
      if (!newcomer || newcomer.firstRunEndedAt) return undefined
      if (newcomer.firstRunStep) return { step: newcomer.firstRunStep, fresh: false }
      if (newcomer.runEndedAt) return undefined
      if (newcomer.runStep) return { step: runStepToFirstRunStep[newcomer.runStep], fresh: false }
      return newcomer.seenAt || look === 'none' ? undefined : { fresh: true }
    },
    firstRunAt: (step) => update((before, at) => ({ ...seen(before, at), firstRunStep: step })),
    endFirstRun: () =>
      update((before, at) =>
        before.firstRunEndedAt ? before : { ...seen(before, at), firstRunEndedAt: at },
      ),
    keepRunAnswers: (answers) => update((before) => present({ ...before, ...answers })),
    runAt: (step) => update((before, at) => ({ ...seen(before, at), runStep: step })),
    setAside: (steps) =>
      update((before, at) => {
        const left = steps.filter((step) => !before.stepsDone?.[step])
        const times = Object.fromEntries(left.map((step) => [step, at]))
        return left.length === 0 ? before : { ...before, setAside: { ...times, ...before.setAside } }
      }),
    finishStep: (step) =>
      update((before, at) => {
        const { [step]: _, ...setAside } = before.setAside ?? {}
        return {
          ...before,
          ...(before.setAside ? { setAside } : {}),
          stepsDone: { [step]: at, ...before.stepsDone },
        }
      }),
    endRun: () =>
      update((before, at) => (before.runEndedAt ? before : { ...seen(before, at), runEndedAt: at })),
    hideSetupLine: (key) => update((before) => ({ ...before, setupHiddenFor: key })),
    pickOwnRides: () => update((before) => ({ ...before, picksOwnRides: true })),
    askAboutPlansAgain: () =>
      update((before) => (before.picksOwnRides ? { ...before, picksOwnRides: false } : before)),
    firstTimeSeen: (name) => update((before, at) => ({ [`seen.${name}`]: at, ...before })),
  }
}

function seen(state: OnboardingState, at: Instant): OnboardingState {
  return { ...state, seenAt: state.seenAt ?? at }
}
