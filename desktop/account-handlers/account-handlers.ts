import type { AccountCalls } from '#core/contract/account-calls.ts'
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

/** Everything that the page can ask of an open account. */
export function accountHandlers(options: AccountHandlerOptions): AccountHandlers {
  const handlers = {
    ...settingsHandlers(options),
    ...libraryHandlers(options),
    ...rideHandlers(options),
    ...athleteHandlers(options),
    ...scheduleHandlers(options),
    ...serverHandlers(options),
    ...importHandlers(options),
  }
  return { ...handlers, ...pokingHandlers(handlers, options.sync.poke) }
}

/** A call that fails changed nothing, so it does not poke. */
function pokingHandlers(handlers: AccountHandlers, poke: () => void): Partial<AccountHandlers> {
  return Object.fromEntries(
    syncPokeChannels.map((channel) => [
      channel,
      async (...args: readonly unknown[]) => {
        const answer = await handlers[channel](...args)
        poke()
        return answer
      },
    ]),
  )
}
