import type { LocalApps } from '#account/local-apps/local-apps.ts'
import { answerCalls, type Handlers, type ServicesOf } from '#account/open/answer-calls.ts'
import type { Auth } from '#account/session/account-client.ts'
import { type AppCalls, type AppInfo, appCalls, type RideGraphView } from '#core/contract/bridge.ts'
import type { FileService } from './file-services.ts'
import type { SupportReports } from './logs/support-reports.ts'
import type { WindowModes } from './windows/window-modes.ts'

interface AppHandlersOptions {
  readonly info: AppInfo
  readonly files: FileService
  readonly powerSave: PowerSave
  readonly windowMode: WindowModes
  graphView(): RideGraphView
  setRideScreen(on: boolean, heartRateFixed: boolean): void
  openExternal(address: string): Promise<void>
  readonly auth: Auth
  readonly support: SupportReports
  readonly localApps?: LocalApps
}

/** Keeps the display from sleeping while at least one blocker is held. */
export interface PowerSave {
  start(): number
  stop(id: number): void
}

export type AppHandlers = Handlers<AppCalls>

const maxBlockers = 8

/** Answers the calls that work with or without an open account. */
export function appHandlers(options: AppHandlersOptions): {
  readonly handlers: AppHandlers
  releaseAllKeepAwake(): void
} {
  const { files, powerSave, windowMode, auth, localApps } = options
  const blockers = new Set<number>()
  const release = (id: number) => {
    if (blockers.delete(id)) powerSave.stop(id)
  }

  const services: ServicesOf<AppCalls> = {
    app: { info: () => options.info },
    files,
    keepAwake: {
      acquire() {
        if (blockers.size >= maxBlockers) throw new Error('Too many keep-awake requests.')
        const id = powerSave.start()
        blockers.add(id)
        return id
      },
      release,
    },
    window: {
      getMode: windowMode.get,
      setMode: windowMode.set,
      setMinimalAvailable: windowMode.setAvailable,
      showCue: windowMode.showCue,
      hideCue: windowMode.hideCue,
      getGraphView: options.graphView,
      setRideScreen: (on, isHeartRateFixed) => options.setRideScreen(on, isHeartRateFixed === true),
    },
    auth: { ...auth, state: () => auth.session.get() },
    links: { open: options.openExternal },
    support: options.support,
    localApps: localApps ?? noLocalApps,
  }

  return {
    handlers: answerCalls(appCalls, services),
    releaseAllKeepAwake: () => [...blockers].forEach(release),
  }
}

const noLocalApps: LocalApps = {
  detect: async () => ({ trainerroad: false, zwift: false }),
  readTrainerRoad: async () => ({ state: 'absent' }),
  listZwift: async () => ({ state: 'absent' }),
  readZwift: async () => [],
}
