import type { Auth } from '#account/session/account-client.ts'
import { type AuthHandlers, authHandlers } from '#account/session/auth-handlers.ts'
import type { AppCalls, AppInfo, RideGraphView } from '#core/contract/bridge.ts'
import type {
  FoundLocalApps,
  LocalAppRide,
  TrainerRoadRead,
  ZwiftListing,
} from '#core/contract/records/local-app-records.ts'
import type { Handlers } from './account-handlers/handlers.ts'
import type { FileService } from './file-services.ts'
import type { SupportReports } from './support-reports.ts'
import type { WindowModes } from './window-modes.ts'

export interface AppHandlersOptions {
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

export interface LocalApps {
  detect(): Promise<FoundLocalApps>
  readTrainerRoad(): Promise<TrainerRoadRead>
  listZwift(): Promise<ZwiftListing>
  readZwift(names: readonly string[]): Promise<readonly LocalAppRide[]>
}

export type AppHandlers = Handlers<AppCalls>

const maxBlockers = 8

/** Answers the calls that work with or without an open account. */
export function appHandlers(options: AppHandlersOptions): {
  readonly handlers: AppHandlers
  releaseAllKeepAwake(): void
} {
  const { files, powerSave, windowMode, localApps } = options
  const blockers = new Set<number>()
  const release = (id: number) => {
    if (blockers.delete(id)) powerSave.stop(id)
  }

  const handlers: AppHandlers = {
    'app:info': () => options.info,
    'files:pick': (extensions) => files.pick(requireExtensions(extensions)),
    'files:save': (name, bytes) => {
      if (!(bytes instanceof Uint8Array)) throw new Error('Invalid file contents')
      return files.save(requireFileName(name), bytes)
    },
    'files:reveal': (name) => files.reveal(requireFileName(name)),
    'keepAwake:acquire': () => {
      if (blockers.size >= maxBlockers) throw new Error('Too many keep-awake requests.')
      const id = powerSave.start()
      blockers.add(id)
      return id
    },
    'keepAwake:release': (id) => release(id as number),
    'window:getMode': () => windowMode.get(),
    'window:getGraphView': () => options.graphView(),
    'window:setRideScreen': (on, heartRateFixed) => {
      const isValid =
        typeof on === 'boolean' && (heartRateFixed === undefined || typeof heartRateFixed === 'boolean')
      if (!isValid) throw new Error('Invalid ride screen')
      options.setRideScreen(on, heartRateFixed === true)
    },
    'window:setMode': (mode) => {
      if (mode !== 'full' && mode !== 'minimal') throw new Error('Invalid window mode')
      return windowMode.set(mode)
    },
    'window:setMinimalAvailable': (available) => {
      if (typeof available !== 'boolean') throw new Error('Invalid availability')
      return windowMode.setAvailable(available)
    },
    'window:showCue': (text) => {
      if (typeof text !== 'string' || text.trim() === '' || text.length > 500) throw new Error('Invalid cue')
      return windowMode.showCue(text)
    },
    'window:hideCue': () => windowMode.hideCue(),
    ...(authHandlers(options.auth) as Pick<AppHandlers, keyof AuthHandlers>),
    'links:open': (address) => {
      if (!isAllowedLinkUrl(address)) throw new Error('That address cannot be opened.')
      // as the browser reads it: nothing in it that another program could take for more than an address
      return options.openExternal(new URL(address).href)
    },
    'support:send': (report) => options.support.send(report),
    'localApps:detect': () => localApps?.detect() ?? { trainerroad: false, zwift: false },
    'localApps:readTrainerRoad': () => localApps?.readTrainerRoad() ?? { state: 'absent' },
    'localApps:listZwift': () => localApps?.listZwift() ?? { state: 'absent' },
    'localApps:readZwift': (names) => {
      const checked = requireFileNames(names)
      return localApps?.readZwift(checked) ?? []
    },
  }

  return {
    handlers,
    releaseAllKeepAwake: () => [...blockers].forEach(release),
  }
}

export function isAllowedLinkUrl(address: unknown): address is string {
  if (typeof address !== 'string' || !URL.canParse(address)) return false
  const { protocol, hostname } = new URL(address)
  return protocol === 'https:' || (protocol === 'http:' && localHosts.includes(hostname))
}

const localHosts = ['localhost', '127.0.0.1', '[::1]']

function requireExtensions(value: unknown): readonly string[] {
  const isValid =
    Array.isArray(value) && value.every((part) => typeof part === 'string' && /^[a-z0-9]+$/i.test(part))
  if (!isValid) throw new Error('Invalid file extensions')
  return value
}

function requireFileName(value: unknown): string {
  if (typeof value !== 'string' || value === '') throw new Error('Invalid file name')
  return value
}

function requireFileNames(value: unknown): readonly string[] {
  const isValid =
    Array.isArray(value) &&
    value.length <= 200 &&
    value.every((name) => typeof name === 'string' && name.length >= 1 && name.length <= 255)
  if (!isValid) throw new Error('Invalid file names')
  return value
}
