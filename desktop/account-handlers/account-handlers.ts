import type { AccountCalls } from '#core/contract/account-calls.ts'
import { accountChannels } from '#core/contract/bridge.ts'
import { type AthleteHandlerOptions, athleteHandlers } from './athlete-handlers.ts'
import type { Handlers } from './handlers.ts'
import { type ImportHandlerOptions, importHandlers } from './import-handlers.ts'
import { type LibraryHandlerOptions, libraryHandlers } from './library-handlers.ts'
import { type RideHandlerOptions, rideHandlers } from './ride-handlers.ts'
import { type ScheduleHandlerOptions, scheduleHandlers } from './schedule-handlers.ts'
import { type ServerHandlerOptions, serverHandlers } from './server-handlers.ts'
import { type SettingsHandlerOptions, settingsHandlers } from './settings-handlers.ts'

export type AccountHandlers = Handlers<AccountCalls>

export type AccountHandlerOptions = SettingsHandlerOptions &
  LibraryHandlerOptions &
  RideHandlerOptions &
  AthleteHandlerOptions &
  ScheduleHandlerOptions &
  ServerHandlerOptions &
  ImportHandlerOptions

/** The calls after which there is something to send, or something new to fetch. */
export const syncPokeChannels = [
  'storage:set',
  'rides:save',
  'rides:delete',
  'rides:rename',
  'rides:setResponse',
  'rides:setSpikesRestored',
  'workouts:rename',
  'workouts:saveCustom',
  'schedule:start',
  'schedule:remove',
  'schedule:move',
  'schedule:skip',
  'schedule:restore',
  'schedule:replaceWithRide',
  'schedule:undoReplace',
  'schedule:replaceWorkout',
  'schedule:addWorkout',
  'schedule:removeRide',
  'schedule:putBack',
  'schedule:shift',
  'schedule:changeDays',
  'schedule:insertBreak',
  'schedule:moveBreak',
  'schedule:deleteBreak',
  'schedule:applyBend',
  'schedule:undoChange',
  'schedule:undoGroup',
  'schedule:setStanding',
  'schedule:markSeen',
  'week:put',
  'week:remove',
  'week:logEvent',
  'goals:put',
  'anchors:put',
  'nights:markWrong',
  'nights:countAgain',
  'integrations:exportRide',
  'integrations:connectEightSleep',
  'integrations:checkEightSleep',
  'integrations:disconnectEightSleep',
  'integrations:checkWahoo',
  'integrations:disconnectGarmin',
  'integrations:checkOura',
  'integrations:disconnectOura',
  'integrations:connectSleepNumber',
  'integrations:checkSleepNumber',
  'integrations:setSleepNumberSide',
  'integrations:disconnectSleepNumber',
] as const satisfies readonly (keyof AccountCalls)[]

export interface AccountCallTable {
  readonly handlers: AccountHandlers
  /** Resolves when no call is under way. */
  settled(): Promise<void>
}

/** Everything that the page can ask of an open account. */
export function accountHandlers(options: AccountHandlerOptions): AccountCallTable {
  const handlers: AccountHandlers = {
    ...settingsHandlers(options),
    ...libraryHandlers(options),
    ...rideHandlers(options),
    ...athleteHandlers(options),
    ...scheduleHandlers(options),
    ...serverHandlers(options),
    ...importHandlers(options),
  }
  const pokes: ReadonlySet<string> = new Set(syncPokeChannels)
  const running = new Set<Promise<unknown>>()

  const answer = async (channel: keyof AccountCalls, args: readonly unknown[]) => {
    const result = await handlers[channel](...args)
    // a call that failed changed nothing
    if (pokes.has(channel)) options.sync.poke()
    return result
  }
  const tracked =
    (channel: keyof AccountCalls) =>
    (...args: readonly unknown[]) => {
      const call = answer(channel, args).finally(() => running.delete(call))
      running.add(call)
      return call
    }
  return {
    handlers: Object.fromEntries(
      accountChannels.map((channel) => [channel, tracked(channel)]),
    ) as AccountHandlers,
    async settled() {
      while (running.size > 0) await Promise.allSettled(running)
    },
  }
}
