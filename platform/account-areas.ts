import { observable, type ReadableValue } from '#core/base/observable-value.ts'
import type { PageBridge } from '#core/contract/bridge.ts'
import type { StandingAnswers } from '#core/contract/schedule-views.ts'
import { type Area, bridgeArea } from './bridge-area.ts'
import type { ChangeNotices } from './change-notices.ts'
import type { PageServices, SettingsAccess } from './services-record.ts'

type Bridge = Pick<PageBridge, 'invoke'>

/** Answers `empty` on a page without an account, where the call would be refused. */
export function readWhen<Args extends readonly unknown[], T>(
  isOpen: boolean,
  call: (...args: Args) => Promise<T>,
  empty: T,
): (...args: Args) => Promise<T> {
  return isOpen ? call : async () => empty
}

export function accountStorage(bridge: Bridge, isOpen: boolean): SettingsAccess {
  const { get, set } = bridgeArea(bridge, 'storage')
  return isOpen
    ? { getSetting: get, setSetting: set }
    : {
        getSetting: async () => undefined,
        setSetting: () => Promise.reject(new Error('Sign in first.')),
      }
}

export function accountRides(
  bridge: Bridge,
  isOpen: boolean,
  changed: ChangeNotices['rides'],
): PageServices['rides'] {
  const rides = bridgeArea(bridge, 'rides')
  const told = tellAfter(changed)
  return {
    ...rides,
    version: versionOf(changed),
    history: readWhen(isOpen, rides.history, []),
    heartTests: readWhen(isOpen, rides.heartTests, []),
    // the ride itself begins whether or not the server hears of it
    started: (start) => rides.started(start).catch(() => undefined),
    save: told(rides.save),
    delete: told(rides.delete),
    rename: told(rides.rename),
    setResponse: told(rides.setResponse),
    setSpikesRestored: told(rides.setSpikesRestored),
  }
}

export function accountNights(
  bridge: Bridge,
  isOpen: boolean,
  changed: ChangeNotices['nights'],
): PageServices['nights'] {
  const nights = bridgeArea(bridge, 'nights')
  const told = tellAfter(changed)
  return {
    version: versionOf(changed),
    corrections: readWhen(isOpen, nights.corrections, []),
    markWrong: told(nights.markWrong),
    countAgain: told(nights.countAgain),
  }
}

/** The rider's usual week, and the log of questions and answers. */
export function accountWeek(bridge: Bridge, isOpen: boolean): WeekAccess {
  const week = bridgeArea(bridge, 'week')
  return {
    ...week,
    list: readWhen(isOpen, week.list, []),
    events: readWhen(isOpen, week.events, []),
    nights: readWhen(isOpen, week.nights, { nights: [], total: 0 }),
    estimate: readWhen(isOpen, week.estimate, undefined),
  }
}

export type WeekAccess = Area<'week'>

export function accountSchedule(bridge: Bridge, isOpen: boolean): Omit<Area<'schedule'>, 'active'> {
  const { active: _, ...schedule } = bridgeArea(bridge, 'schedule')
  return {
    ...schedule,
    changes: readWhen(isOpen, schedule.changes, []),
    changesOf: readWhen(isOpen, schedule.changesOf, []),
    standing: readWhen(isOpen, schedule.standing, noStandingAnswers),
  }
}

const noStandingAnswers: StandingAnswers = {
  moved: false,
  shorter: false,
  swapped: false,
  easier: false,
  harder: false,
  range: false,
  lastUsed: {},
}

/** A count that moves with every change. */
function versionOf(changed: ChangeNotices['rides']): ReadableValue<number> {
  const version = observable(0)
  changed.on(() => version.set(version.get() + 1))
  return version
}

/** A write that failed changed nothing, and nobody hears of it. */
function tellAfter(changed: ChangeNotices['rides']) {
  return <Args extends readonly unknown[], T>(write: (...args: Args) => Promise<T>) =>
    async (...args: Args): Promise<T> => {
      const answer = await write(...args)
      changed.emit()
      return answer
    }
}
