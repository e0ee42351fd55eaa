import type { ReadableValue, Unsubscribe } from '#core/base/observable-value.ts'
import type {
  AppInfo,
  CallArguments,
  LifecycleEvent,
  PageBridge,
  RideGraphView,
  WindowMode,
} from '#core/contract/bridge.ts'
import type {
  FolderStatus,
  SessionState,
  SiteImportStatus,
  SyncStatus,
} from '#core/contract/records/session-state.ts'
import type { UsageRecorder } from '#core/contract/usage/activity-recorder.ts'
import type { AccountAccess } from './account-access.ts'
import type { Area, Call } from './bridge-area.ts'
import type { DevicesClient } from './devices/devices-client.ts'
import type { FirstRunLookService } from './first-run-look.ts'
import type { ArchiveRuns } from './imports/archive-runs.ts'
import type { SiteRuns } from './imports/site-runs.ts'
import type { LocalAppsImport } from './local-apps/local-apps-import.ts'
import type { AthleteStore } from './rider/athlete-store.ts'
import type { BaselinesService } from './rider/baselines-service.ts'
import type { HistoryTimeline } from './rider/changes/history-timeline.ts'
import type { ControlsStore } from './rider/controls-store.ts'
import type { GoalsService } from './rider/goals-service.ts'
import type { KeptNights } from './rider/kept-nights.ts'
import type { OnboardingStore } from './rider/onboarding-store.ts'
import type { WeekStore } from './rider/week-store.ts'
import type { BendsStore } from './schedule/bends-store.ts'
import type { FeltStore } from './schedule/felt-store.ts'
import type { MissedStore } from './schedule/missed-store.ts'
import type { ProblemReporter } from './support/problem-reporter.ts'

/** All that a screen reaches: the account's data, the devices and what the computer gives. */
export interface ServicesRecord extends PageServices {
  readonly info: AppInfo
  readonly firstRunLook: FirstRunLookService
  readonly activity: UsageRecorder
  /** With `keepAwake`: where rides are possible. */
  readonly devices?: DevicesClient
  readonly keepAwake?: Area<'keepAwake'>
  readonly support?: ProblemReporter
  readonly links: Links
  readonly files: { readonly saveFile: Call<'files:save'>; readonly revealSavedFile: Call<'files:reveal'> }
  readonly lifecycle: { subscribe(listener: (event: LifecycleEvent) => void): Unsubscribe }
  readonly importer?: SiteImporter
  readonly folders?: WatchedFolders
  readonly archiveRuns: ArchiveRuns
  /** Only on macOS. */
  readonly localApps?: LocalAppsImport
  readonly window?: WindowService
}

/** What belongs to the account that is open. */
export interface PageServices extends Omit<AccountAccess, 'nights'> {
  readonly athlete: AthleteStore
  readonly week: WeekStore
  /** What the rider is asked about days without riding. */
  readonly missed: MissedStore
  /** What the feel of their rides leads to. */
  readonly felt: FeltStore
  /** The questions about the plan, and what came of them. */
  readonly bends: BendsStore
  /** True once all that leads to a question was looked at, so that no other takes its place a moment later. */
  readonly questionsKnown: ReadableValue<boolean>
  readonly goals: GoalsService
  readonly nights: AccountAccess['nights'] & { readonly kept: KeptNights }
  readonly onboarding: OnboardingStore
  readonly baseline: BaselinesService
  /** Only with an open account. */
  readonly heart?: Area<'heart'>
  /** What changed about the rider, for them to look back on. */
  readonly changes: HistoryTimeline
  readonly auth: Omit<Area<'auth'>, 'state'> & { readonly session: ReadableValue<SessionState> }
  readonly sync: {
    readonly status: ReadableValue<SyncStatus>
    readonly syncNow: Call<'sync:now'>
    readonly pendingCount: Call<'sync:pending'>
  }
  readonly controls: ControlsStore
}

interface Links extends Area<'links'> {
  /** Where a window may only open at once after a click: it is opened empty, and told later where to go. */
  readonly reserve?: () => { go(address: string): void; abandon(): void }
}

/** Brings rides in from other sites, which the rider signs in to inside the page. */
export interface SiteImporter extends Omit<Area<'import'>, 'status' | 'siteBounds'> {
  readonly status: ReadableValue<SiteImportStatus>
  readonly runs: SiteRuns
  /** Where the site's own page is to stand. */
  readonly placeSite: (bounds: CallArguments<'import:siteBounds'>[0]) => void
}

/** Brings in the rides and workouts that appear in folders of the computer. */
export interface WatchedFolders extends Omit<Area<'folder'>, 'status' | 'set'> {
  /** Nothing until it is known, and where no folder can be watched. */
  readonly status: ReadableValue<FolderStatus | undefined>
  setWatching(on: boolean): Promise<void>
  setWatchingZwift(on: boolean): Promise<void>
}

export interface WindowService extends Omit<Area<'window'>, 'getMode' | 'getGraphView'> {
  readonly mode: ReadableValue<WindowMode>
  readonly graphView?: ReadableValue<RideGraphView>
  /** The menu's way to the settings. */
  readonly onOpenSettings: PageBridge['onOpenSettings']
}
