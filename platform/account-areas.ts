import { observable, type ReadableValue } from '#core/base/observable-value.ts'
import type { PageBridge } from '#core/contract/bridge.ts'
import type { BaselineEvidence } from '#core/contract/records/ride-views.ts'
import type { StandingAnswers } from '#core/contract/records/schedule-views.ts'
import type { StoredValues } from '#core/contract/settings/setting.ts'
import { type Area, bridgeArea } from './bridge-area.ts'
import type { ChangeNotices } from './change-notices.ts'
import type { PageServices } from './services-record.ts'
import { createPageSettings } from './setting-cells.ts'

/** The calls of the open account. Without one, what the page reads at any time answers empty. */
export interface AccountAreas
  extends Pick<PageServices, 'storage' | 'calendar' | 'rides' | 'integrations' | 'secrets'> {
  readonly nights: Omit<PageServices['nights'], 'kept'>
  readonly workouts: Area<'workouts'>
  readonly plans: Area<'plans'>
  readonly schedule: Area<'schedule'>
  /** The rider's usual week, and the log of questions and answers. */
  readonly week: WeekAccess
  readonly goals: Area<'goals'>
  readonly anchors: Area<'anchors'>
  readonly evidence: Area<'baseline'>['evidence']
}

export type WeekAccess = Area<'week'>

export function createAccountAreas(
  bridge: Pick<PageBridge, 'invoke'>,
  isOpen: boolean,
  notices: ChangeNotices,
): AccountAreas {
  const area = <Name extends string>(name: Name) => bridgeArea(bridge, name)
  const orEmpty = <Args extends readonly unknown[], T>(
    call: (...args: Args) => Promise<T>,
    empty: T,
  ): ((...args: Args) => Promise<T>) => (isOpen ? call : async () => empty)

  const rides = area('rides')
  const version = countOf(notices.rides)
  const rideWrite = tellAfter(notices.rides)
  const nights = area('nights')
  const nightWrite = tellAfter(notices.nights)
  const schedule = area('schedule')
  const planWrite = tellAfter(notices.plannedRides)
  const week = area('week')
  const goals = area('goals')
  const anchors = area('anchors')

  return {
    storage: createPageSettings(isOpen ? area('storage') : noStorage),
    workouts: area('workouts'),
    plans: area('plans'),
    schedule: {
      ...schedule,
      move: planWrite(schedule.move),
      skip: planWrite(schedule.skip),
      restore: planWrite(schedule.restore),
      removeRide: planWrite(schedule.removeRide),
      putBack: planWrite(schedule.putBack),
      replaceWithRide: planWrite(schedule.replaceWithRide),
      undoReplace: planWrite(schedule.undoReplace),
      replaceWorkout: planWrite(schedule.replaceWorkout),
      addWorkout: planWrite(schedule.addWorkout),
      insertBreak: planWrite(schedule.insertBreak),
      moveBreak: planWrite(schedule.moveBreak),
      deleteBreak: planWrite(schedule.deleteBreak),
      applyBend: planWrite(schedule.applyBend),
      undoChange: planWrite(schedule.undoChange),
      undoGroup: planWrite(schedule.undoGroup),
      changes: orEmpty(schedule.changes, []),
      changesOf: orEmpty(schedule.changesOf, []),
      standing: orEmpty(schedule.standing, noStandingAnswers),
    },
    calendar: area('calendar'),
    rides: {
      ...rides,
      version,
      history: orEmpty(shareReading(version, rides.history), []),
      efforts: orEmpty(rides.efforts, []),
      heartTests: orEmpty(rides.heartTests, []),
      // the ride begins whether or not the server hears of it
      started: (start) => rides.started(start).catch(() => undefined),
      save: rideWrite(rides.save),
      delete: rideWrite(rides.delete),
      rename: rideWrite(rides.rename),
      setResponse: rideWrite(rides.setResponse),
      setSpikesRestored: rideWrite(rides.setSpikesRestored),
    },
    nights: {
      version: countOf(notices.nights),
      corrections: orEmpty(nights.corrections, []),
      markWrong: nightWrite(nights.markWrong),
      countAgain: nightWrite(nights.countAgain),
    },
    week: {
      ...week,
      list: orEmpty(week.list, []),
      events: orEmpty(week.events, []),
      nights: orEmpty(week.nights, { nights: [], total: 0 }),
      estimate: orEmpty(week.estimate, undefined),
    },
    goals: { ...goals, list: orEmpty(goals.list, []) },
    anchors: { ...anchors, list: orEmpty(anchors.list, []) },
    evidence: orEmpty(area('baseline').evidence, noEvidence),
    integrations: {
      ...area('integrations'),
      requestStravaArchive: () => Promise.reject(new Error('Ask Strava from the Strava archive card.')),
    },
    secrets: area('secrets'),
  }
}

const noStorage: StoredValues = {
  get: async () => undefined,
  set: () => Promise.reject(new Error('Sign in first.')),
}

const noEvidence: BaselineEvidence = { rides: [], peaks: [], nights: [] }

export const noStandingAnswers: StandingAnswers = {
  moved: false,
  shorter: false,
  swapped: false,
  easier: false,
  harder: false,
  range: false,
  lastUsed: {},
}

/** Several stores read the rider's history at the same moments, and it is long: they share one reading. */
function shareReading<T>(version: ReadableValue<number>, read: () => Promise<T>): () => Promise<T> {
  let latest: { readonly version: number; readonly reading: Promise<T> } | undefined
  return () => {
    if (latest?.version === version.get()) return latest.reading
    const own = { version: version.get(), reading: read() }
    const end = () => {
      if (latest === own) latest = undefined
    }
    own.reading.then(end, end)
    latest = own
    return own.reading
  }
}

/** Moves with every change. */
function countOf(changed: ChangeNotices['rides']) {
  const count = observable(0)
  changed.on(() => count.set(count.get() + 1))
  return count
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
