import { observable, type ReadableValue } from '#core/base/observable-value.ts'
import { type AccountCall, accountCalls } from '#core/contract/account-calls.ts'
import type { CallAnswer, CallArguments, InvokeChannel, PageBridge } from '#core/contract/bridge.ts'
import type { AccountAccess, WeekAccess } from './account-access.ts'
import { type Area, bridgeArea } from './bridge-area.ts'
import type { ChangeNotices } from './change-notices.ts'
import { createPageSettings } from './setting-cells.ts'

/** The calls of the open account. Without one, what the page reads at any time answers empty. */
export interface AccountAreas
  extends Pick<AccountAccess, 'storage' | 'calendar' | 'rides' | 'nights' | 'integrations' | 'secrets'> {
  readonly workouts: Area<'workouts'>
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
): AccountAreas {
  const account = { invoke: accountInvoke(bridge, isOpen, notices) }
  const area = <Name extends string>(name: Name) => bridgeArea(account, name)
  const rides = area('rides')
  const version = countOf(notices.rides)

  return {
    storage: createPageSettings(area('storage')),
    workouts: area('workouts'),
    plans: area('plans'),
    schedule: area('schedule'),
    calendar: area('calendar'),
    rides: {
      ...rides,
      version,
      history: shareReading(version, rides.history),
      // the ride begins whether or not the server hears of it
      started: (start) => rides.started(start).catch(() => undefined),
    },
    nights: { ...area('nights'), version: countOf(notices.nights) },
    week: area('week'),
    goals: area('goals'),
    anchors: area('anchors'),
    evidence: area('baseline').evidence,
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
