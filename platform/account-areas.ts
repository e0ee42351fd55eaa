import type { Emitter } from '#core/base/emitter.ts'
import { observable } from '#core/base/observable-value.ts'
import { type AccountCall, accountCalls } from '#core/contract/account-calls.ts'
import type { CallAnswer, CallArguments, InvokeChannel, PageBridge } from '#core/contract/bridge.ts'
import type { WorkoutSummary } from '#core/contract/records/library-views.ts'
import type { AccountAccess, WeekAccess } from './account-access.ts'
import { type Area, bridgeArea } from './bridge-area.ts'
import type { ChangeNotices } from './change-notices.ts'
import { shareReading } from './kept-reading.ts'
import { createPageSettings } from './setting-cells.ts'
import { wholeCalendar } from './whole-calendar.ts'

const latestRides = 200
const pageSize = 200
const mostWorkouts = 1000

/** The calls of the open account. Without one, what the page reads at any time answers empty. */
export interface AccountAreas
  extends Pick<AccountAccess, 'storage' | 'calendar' | 'rides' | 'nights' | 'integrations' | 'secrets'> {
  readonly workouts: Area<'workouts'> & Pick<AccountAccess['workouts'], 'all'>
  readonly plans: Area<'plans'>
  readonly schedule: Area<'schedule'>
  readonly week: WeekAccess
  readonly goals: Area<'goals'>
  readonly anchors: Area<'anchors'>
  readonly evidence: Area<'baseline'>['evidence']
}

export function createAccountAreas(
  bridge: Pick<PageBridge, 'invoke'>,
  isOpen: boolean,
  notices: ChangeNotices,
  firstScreen?: Promise<void>,
): AccountAreas {
  const account = { invoke: accountInvoke(bridge, isOpen, notices) }
  const area = <Name extends string>(name: Name) => bridgeArea(account, name)
  const rides = area('rides')
  const version = countOf(notices.rides)
  const workouts = area('workouts')
  const week = area('week')
  // a workout of the rider's own may stand in the plan
  const library = countOf(notices.workouts, notices.plannedRides)

  const later =
    <Asked extends readonly unknown[], T>(read: (...asked: Asked) => Promise<T>) =>
    async (...asked: Asked) => {
      await firstScreen
      return read(...asked)
    }

  return {
    storage: createPageSettings(area('storage')),
    workouts: {
      ...workouts,
      all: shareReading(
        library,
        later(() => readLibrary(workouts.list)),
        { keep: true },
      ),
    },
    plans: area('plans'),
    schedule: area('schedule'),
    calendar: wholeCalendar(area('calendar')),
    rides: {
      ...rides,
      version,
      history: shareReading(version, later(rides.history)),
      latest: shareReading(
        version,
        later(async () => (await rides.list({ limit: latestRides })).items),
        { keep: true },
      ),
      // the ride begins whether or not the server hears of it
      started: (start) => rides.started(start).catch(() => undefined),
    },
    nights: { ...area('nights'), version: countOf(notices.nights) },
    week: { ...week, nights: later(week.nights) },
    goals: area('goals'),
    anchors: area('anchors'),
    evidence: shareReading(
      countOf(notices.rides, notices.rideSamples, notices.nights),
      later(area('baseline').evidence),
      { keep: true },
    ),
    integrations: {
      ...area('integrations'),
      requestStravaArchive: () => Promise.reject(new Error('Ask Strava from the Strava archive card.')),
    },
    secrets: area('secrets'),
  }
}

/** Follows the table of the account's calls: what each answers without an account, and who hears of its change. */
function accountInvoke(
  bridge: Pick<PageBridge, 'invoke'>,
  isOpen: boolean,
  notices: ChangeNotices,
): PageBridge['invoke'] {
  const calls: Readonly<Record<string, AccountCall | undefined>> = accountCalls
  return async <C extends InvokeChannel>(channel: C, ...args: CallArguments<C>): Promise<CallAnswer<C>> => {
    const call = calls[channel]
    if (!isOpen) {
      if (call && 'withoutAccount' in call.answer) return call.answer.withoutAccount as CallAnswer<C>
      throw new Error('Sign in first.')
    }
    const answer = await bridge.invoke(channel, ...args)
    // a write that failed changed nothing, and nobody hears of it
    if (call?.changes) notices[call.changes].emit()
    return answer
  }
}

async function readLibrary(list: Area<'workouts'>['list']): Promise<readonly WorkoutSummary[]> {
  const { items, total } = await list({ offset: 0, limit: pageSize })
  const pages = Math.ceil(Math.min(total, mostWorkouts) / pageSize)
  const others = Array.from({ length: Math.max(0, pages - 1) }, (_, index) =>
    list({ offset: (index + 1) * pageSize, limit: pageSize }),
  )
  return [...items, ...(await Promise.all(others)).flatMap((page) => page.items)]
}

/** Moves with every change. */
function countOf(...subjects: readonly Emitter<void>[]) {
  const count = observable(0)
  for (const changed of subjects) changed.on(() => count.set(count.get() + 1))
  return count
}
