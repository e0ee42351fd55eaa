import type { ReadableValue, Unsubscribe } from '#core/base/observable-value.ts'
import type { UsageRecorder } from '#core/contract/activity-recorder.ts'
import type { AthleteSettings, AthleteUpdate } from '#core/contract/athlete-records.ts'
import type {
  AppInfo,
  CallAnswer,
  CallArguments,
  InvokeChannel,
  LifecycleEvent,
  PageBridge,
  RideGraphView,
  WindowMode,
} from '#core/contract/bridge.ts'
import type {
  FolderStatus,
  LibraryImportStatus,
  SessionState,
  SiteImportStatus,
  SyncStatus,
} from '#core/contract/session-state.ts'
import type { DevicesClient } from './devices/devices-client.ts'

/** All that a screen reaches: the account's data, the devices and what the computer gives. */
export interface ServicesRecord {
  readonly storage: SettingsAccess
  readonly workouts: { readonly library: ReadableValue<LibraryImportStatus> } & Area<
    'workouts',
    'list' | 'get' | 'similar' | 'rename' | 'saveCustom' | 'describe'
  >
  readonly plans: { readonly library: ReadableValue<LibraryImportStatus> } & Area<'plans', 'list' | 'get'>
  readonly schedule: { readonly active: ReadableValue<CallAnswer<'schedule:active'>> } & Area<
    'schedule',
    | 'preview'
    | 'start'
    | 'remove'
    | 'move'
    | 'skip'
    | 'restore'
    | 'replaceWithRide'
    | 'undoReplace'
    | 'replaceWorkout'
    | 'addWorkout'
    | 'removeRide'
    | 'putBack'
    | 'get'
    | 'remainingCount'
    | 'affected'
    | 'nextWorkout'
    | 'shift'
    | 'remainingWorkouts'
    | 'changeDays'
    | 'listBreaks'
    | 'history'
    | 'previewBreak'
    | 'insertBreak'
    | 'moveBreak'
    | 'deleteBreak'
    | 'applyBend'
    | 'undoChange'
    | 'undoGroup'
    | 'setStanding'
    | 'changes'
    | 'changesOf'
    | 'standing'
    | 'markSeen'
  >
  readonly calendar: Area<'calendar', 'weeks'>
  readonly rides: { readonly version: ReadableValue<number> } & Area<
    'rides',
    | 'list'
    | 'get'
    | 'samples'
    | 'save'
    | 'started'
    | 'delete'
    | 'rename'
    | 'setResponse'
    | 'setSpikesRestored'
    | 'bestCurve'
    | 'history'
    | 'latestTrainerMode'
    | 'heartTests'
    | 'loadCheckpoint'
    | 'saveCheckpoint'
    | 'appendCheckpoint'
    | 'clearCheckpoint'
  >
  readonly athlete: AthleteStore
  readonly nights: { readonly version: ReadableValue<number> } & Area<
    'nights',
    'corrections' | 'markWrong' | 'countAgain'
  >
  /** Only with an open account. */
  readonly heart?: Area<'heart', 'model' | 'predict'>
  readonly auth: { readonly session: ReadableValue<SessionState> } & Area<
    'auth',
    | 'sendSignInEmail'
    | 'confirmSignIn'
    | 'confirmSignInLink'
    | 'signInToExisting'
    | 'cancelSignIn'
    | 'signOut'
    | 'nameAccount'
  >
  readonly integrations: Area<
    'integrations',
    | 'list'
    | 'linkStrava'
    | 'setAutoUpload'
    | 'disconnectStrava'
    | 'stravaArchive'
    | 'sendStravaArchiveLink'
    | 'exportRide'
    | 'exportsOf'
    | 'connectEightSleep'
    | 'checkEightSleep'
    | 'refreshEightSleep'
    | 'disconnectEightSleep'
    | 'linkWahoo'
    | 'checkWahoo'
    | 'disconnectWahoo'
    | 'linkGarmin'
    | 'disconnectGarmin'
    | 'linkOura'
    | 'checkOura'
    | 'disconnectOura'
    | 'connectSleepNumber'
    | 'checkSleepNumber'
    | 'setSleepNumberSide'
    | 'disconnectSleepNumber'
    | 'wellness'
    | 'wellnessDetail'
    | 'assistants'
    | 'disconnectAssistant'
  > & { requestStravaArchive(): Promise<never> }
  readonly sync: {
    readonly status: ReadableValue<SyncStatus>
    readonly syncNow: Call<'sync:now'>
    readonly pendingCount: Call<'sync:pending'>
  }
  readonly secrets: Area<'secrets', 'get' | 'set' | 'delete'>

  readonly info: AppInfo
  readonly activity: UsageRecorder
  /** With `keepAwake`: where rides are possible. */
  readonly devices?: DevicesClient
  readonly keepAwake?: Area<'keepAwake', 'acquire' | 'release'>
  readonly support?: { send: Call<'support:send'> }
  readonly links: Area<'links', 'open'>
  readonly files: { readonly saveFile: Call<'files:save'>; readonly revealSavedFile: Call<'files:reveal'> }
  readonly lifecycle: { subscribe(listener: (event: LifecycleEvent) => void): Unsubscribe }
  readonly importer?: {
    readonly status: ReadableValue<SiteImportStatus>
    readonly placeSite: (bounds: CallArguments<'import:siteBounds'>[0]) => void
  } & Area<'import', 'sources' | 'start' | 'cancel' | 'setAuto' | 'forget' | 'askStrava' | 'stravaSignedIn'>
  readonly folders?: { readonly status: ReadableValue<FolderStatus | undefined> } & Area<
    'folder',
    'choose' | 'chooseArchive' | 'set' | 'bringBacklog' | 'undo' | 'batch' | 'undoBatch'
  >
  readonly window?: WindowService
}

export type Call<C extends InvokeChannel> = (...args: CallArguments<C>) => Promise<CallAnswer<C>>

/** The calls of one area of the bridge, each under its own name: `Area<'rides', 'get'>` has `get`. */
export type Area<Name extends string, Method extends MethodOf<Name>> = {
  readonly [M in Method]: Call<Extract<InvokeChannel, `${Name}:${M}`>>
}

type MethodOf<Name extends string> = InvokeChannel extends infer C
  ? C extends `${Name}:${infer Method}`
    ? Method
    : never
  : never

export interface SettingsAccess {
  getSetting(key: string): Promise<unknown>
  setSetting(key: string, value: unknown): Promise<void>
}

export interface AthleteStore {
  readonly settings: ReadableValue<AthleteSettings>
  /** True once the first read has ended, well or badly. */
  readonly loaded: ReadableValue<boolean>
  update(change: AthleteUpdate): Promise<void>
}

export interface WindowService {
  readonly mode: ReadableValue<WindowMode>
  readonly graphView?: ReadableValue<RideGraphView>
  readonly setMode: Call<'window:setMode'>
  readonly setRideScreen: Call<'window:setRideScreen'>
  readonly setMinimalAvailable: Call<'window:setMinimalAvailable'>
  readonly showCue: Call<'window:showCue'>
  readonly hideCue: Call<'window:hideCue'>
  /** The menu's way to the settings. */
  readonly onOpenSettings: PageBridge['onOpenSettings']
}
