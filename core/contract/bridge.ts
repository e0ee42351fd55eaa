import type { EntityId } from '../base/ids.ts'
import type { Unsubscribe } from '../base/observable-value.ts'
import type { TimeFactor } from '../base/scheduler.ts'
import type { MessageToPage, PageDeviceCommand } from '../devices/messages.ts'
import type { AccountCalls } from './account-calls.ts'
import type { ProblemReport } from './records/activity-records.ts'
import type { PlanSchedule } from './records/calendar-records.ts'
import type {
  FoundLocalApps,
  LocalAppRide,
  TrainerRoadRead,
  ZwiftListing,
} from './records/local-app-records.ts'
import type {
  FolderStatus,
  LibraryImportStatus,
  SessionState,
  SiteImportStatus,
  SyncStatus,
} from './records/session-state.ts'

/** The object that the main process gives the page as `window.ormelo`: all that the page reaches. */
export type PageBridge = EventSubscriptions & {
  /** Present only when the page runs on scaled time. */
  readonly timeScale?: TimeFactor
  invoke<C extends InvokeChannel>(channel: C, ...args: CallArguments<C>): Promise<CallAnswer<C>>
  /** One way; a device request is answered by a `response` event. */
  sendDeviceCommand(command: PageDeviceCommand): void
}

declare global {
  interface Window {
    readonly ormelo: PageBridge
  }
}

export interface AppInfo {
  readonly name: string
  readonly version: string
  /** The source revision that this build was made from. */
  readonly build: string
  readonly platform: AppPlatform
  readonly isPackaged: boolean
  readonly server: string
  /** A copy without one can have no account. */
  readonly hasServer: boolean
  readonly installId: EntityId
  readonly firstRunLook?: 'stage' | 'classic'
  readonly runtime: {
    readonly shell: string
    readonly shellVersion: string
    readonly os: 'macOS' | 'Windows' | 'Linux'
    readonly osVersion: string
    readonly arch: string
  }
}

export type AppPlatform = 'macos' | 'windows' | 'web'

export type WindowMode = 'full' | 'minimal'

export interface RideGraphView {
  readonly heartRateOverlay: boolean
  readonly cadenceOverlay: boolean
  readonly zoomed: boolean
}

export interface PickedFile {
  readonly name: string
  readonly bytes: Uint8Array
}

export interface SignInOptions {
  /** False leaves the rides of the device account behind. */
  readonly withDeviceRides?: boolean
}

/** The calls that are answered with or without an open account. */
export interface AppCalls {
  'app:info'(): AppInfo
  'files:pick'(extensions: readonly string[]): PickedFile | undefined
  /** Answers the saved file's name, or nothing when the rider cancelled. */
  'files:save'(name: string, bytes: Uint8Array): string | undefined
  'files:reveal'(name: string): void
  'keepAwake:acquire'(): number
  'keepAwake:release'(id: number): void
  'window:getMode'(): WindowMode
  'window:getGraphView'(): RideGraphView
  'window:setRideScreen'(on: boolean, heartRateFixed?: boolean): void
  'window:setMode'(mode: WindowMode): void
  'window:setMinimalAvailable'(available: boolean): void
  'window:showCue'(text: string): void
  'window:hideCue'(): void
  'auth:state'(): SessionState
  'auth:sendSignInEmail'(email: string, options?: SignInOptions): void
  'auth:confirmSignIn'(code: string): void
  'auth:confirmSignInLink'(token: string): void
  'auth:signInToExisting'(options?: SignInOptions): void
  'auth:cancelSignIn'(): void
  'auth:nameAccount'(email: string): 'sent' | 'offline'
  'auth:signOut'(): void
  'links:open'(address: string): void
  'support:send'(report: ProblemReport): { readonly id: string }
  'localApps:detect'(): FoundLocalApps
  'localApps:readTrainerRoad'(): TrainerRoadRead
  'localApps:listZwift'(): ZwiftListing
  'localApps:readZwift'(names: readonly string[]): readonly LocalAppRide[]
}

export type AppChannel = (typeof appChannels)[number]
export type AccountChannel = (typeof accountChannels)[number]
export type InvokeChannel = AppChannel | AccountChannel

type Calls = AppCalls & AccountCalls
export type CallArguments<C extends InvokeChannel> = Parameters<Calls[C]>
export type CallAnswer<C extends InvokeChannel> = Awaited<ReturnType<Calls[C]>>

export interface EventPayloads {
  'device:event': MessageToPage
  'lifecycle:event': LifecycleEvent
  'workouts:libraryEvent': LibraryImportStatus
  'plans:libraryEvent': LibraryImportStatus
  /** Nothing when no plan is on the calendar. */
  'schedule:activeEvent': PlanSchedule | undefined
  'window:modeEvent': WindowMode
  'window:openSettingsEvent': undefined
  'window:graphViewEvent': RideGraphView
  'import:changedEvent': SiteImportStatus
  'folder:changedEvent': FolderStatus
  'auth:changedEvent': SessionState
  'sync:changedEvent': SyncStatus
  /** The names of the entities that changed. */
  'sync:appliedEvent': readonly string[]
}

export type LifecycleEvent = 'suspend' | 'resume' | 'beforeQuit'
export type EventChannel = keyof EventPayloads

/** Each subscription of the bridge, with the channel that it listens to. */
export const eventChannels = {
  onDeviceEvent: 'device:event',
  onLifecycle: 'lifecycle:event',
  onWorkoutLibrary: 'workouts:libraryEvent',
  onPlanLibrary: 'plans:libraryEvent',
  onScheduleActive: 'schedule:activeEvent',
  onWindowMode: 'window:modeEvent',
  onOpenSettings: 'window:openSettingsEvent',
  onRideGraphView: 'window:graphViewEvent',
  onImport: 'import:changedEvent',
  onFolder: 'folder:changedEvent',
  onAuth: 'auth:changedEvent',
  onSync: 'sync:changedEvent',
  onSyncApplied: 'sync:appliedEvent',
} as const satisfies Readonly<Record<string, EventChannel>>

type EventSubscriptions = {
  readonly [Name in keyof typeof eventChannels]: (
    listener: (payload: EventPayloads[(typeof eventChannels)[Name]]) => void,
  ) => Unsubscribe
}

export const deviceCommandChannel = 'device:command'

export const appChannels = [
  'app:info',
  'files:pick',
  'files:save',
  'files:reveal',
  'keepAwake:acquire',
  'keepAwake:release',
  'window:getMode',
  'window:getGraphView',
  'window:setRideScreen',
  'window:setMode',
  'window:setMinimalAvailable',
  'window:showCue',
  'window:hideCue',
  'auth:state',
  'auth:sendSignInEmail',
  'auth:confirmSignIn',
  'auth:confirmSignInLink',
  'auth:signInToExisting',
  'auth:cancelSignIn',
  'auth:nameAccount',
  'auth:signOut',
  'links:open',
  'support:send',
  'localApps:detect',
  'localApps:readTrainerRoad',
  'localApps:listZwift',
  'localApps:readZwift',
] as const satisfies readonly (keyof AppCalls)[]

export const accountChannels = [
  'storage:get',
  'storage:set',
  'secrets:get',
  'secrets:set',
  'secrets:delete',
  'workouts:list',
  'workouts:get',
  'workouts:library',
  'workouts:similar',
  'workouts:rename',
  'workouts:describe',
  'workouts:saveCustom',
  'plans:list',
  'plans:get',
  'plans:library',
  'rides:list',
  'rides:get',
  'rides:samples',
  'rides:save',
  'rides:started',
  'rides:delete',
  'rides:rename',
  'rides:setResponse',
  'rides:setSpikesRestored',
  'rides:bestCurve',
  'rides:history',
  'rides:efforts',
  'rides:latestTrainerMode',
  'rides:heartTests',
  'rides:loadCheckpoint',
  'rides:saveCheckpoint',
  'rides:appendCheckpoint',
  'rides:clearCheckpoint',
  'activity:record',
  'goals:list',
  'goals:put',
  'goals:schedule',
  'week:list',
  'week:put',
  'week:remove',
  'week:logEvent',
  'week:events',
  'week:nights',
  'week:estimate',
  'anchors:list',
  'anchors:put',
  'nights:corrections',
  'nights:markWrong',
  'nights:countAgain',
  'baseline:evidence',
  'heart:model',
  'heart:predict',
  'schedule:preview',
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
  'schedule:get',
  'schedule:active',
  'schedule:remainingCount',
  'schedule:affected',
  'schedule:nextWorkout',
  'schedule:shift',
  'schedule:remainingWorkouts',
  'schedule:changeDays',
  'schedule:listBreaks',
  'schedule:history',
  'schedule:previewBreak',
  'schedule:insertBreak',
  'schedule:moveBreak',
  'schedule:deleteBreak',
  'schedule:applyBend',
  'schedule:undoChange',
  'schedule:undoGroup',
  'schedule:setStanding',
  'schedule:changes',
  'schedule:changesOf',
  'schedule:standing',
  'schedule:markSeen',
  'calendar:weeks',
  'sync:status',
  'sync:now',
  'sync:pending',
  'integrations:list',
  'integrations:linkStrava',
  'integrations:setAutoUpload',
  'integrations:disconnectStrava',
  'integrations:stravaArchive',
  'integrations:sendStravaArchiveLink',
  'integrations:exportRide',
  'integrations:exportsOf',
  'integrations:connectEightSleep',
  'integrations:checkEightSleep',
  'integrations:refreshEightSleep',
  'integrations:disconnectEightSleep',
  'integrations:linkWahoo',
  'integrations:checkWahoo',
  'integrations:disconnectWahoo',
  'integrations:linkGarmin',
  'integrations:disconnectGarmin',
  'integrations:linkOura',
  'integrations:checkOura',
  'integrations:disconnectOura',
  'integrations:connectSleepNumber',
  'integrations:checkSleepNumber',
  'integrations:setSleepNumberSide',
  'integrations:disconnectSleepNumber',
  'integrations:wellness',
  'integrations:wellnessDetail',
  'integrations:assistants',
  'integrations:disconnectAssistant',
  'import:sources',
  'import:status',
  'import:start',
  'import:cancel',
  'import:siteBounds',
  'import:setAuto',
  'import:forget',
  'import:askStrava',
  'import:stravaSignedIn',
  'folder:status',
  'folder:choose',
  'folder:chooseArchive',
  'folder:set',
  'folder:bringBacklog',
  'folder:undo',
  'folder:batch',
  'folder:undoBatch',
] as const satisfies readonly (keyof AccountCalls)[]

export const invokeChannels: readonly InvokeChannel[] = [...appChannels, ...accountChannels]
