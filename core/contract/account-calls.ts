import type { Day, Instant } from '../base/days.ts'
import type { EntityId } from '../base/ids.ts'
import type { ActivityBatch } from './records/activity-records.ts'
import type { RuleEvent, WeekSlot } from './records/athlete-records.ts'
import type { CalendarBreak, PlanSchedule, ScheduledWorkout } from './records/calendar-records.ts'
import type { CheckpointAddition, RideCheckpoint } from './records/checkpoint-records.ts'
import type { DescribedWorkout } from './records/described-workout-records.ts'
import type { BehaviourEstimate, ModelFit } from './records/estimate-records.ts'
import type {
  Anchor,
  BendRequest,
  ChangeKind,
  Goal,
  PlanChange,
  WellnessCorrection,
} from './records/goal-records.ts'
import type {
  BedSide,
  Integration,
  IntegrationProvider,
  LinkAnswer,
  RideExport,
  StravaArchiveImport,
  WellnessDay,
  WellnessDetail,
} from './records/integration-records.ts'
import type {
  LibraryQuery,
  PlanLibrary,
  SimilarRequest,
  SimilarWorkouts,
  WorkoutPage,
} from './records/library-views.ts'
import type { Plan } from './records/plan-records.ts'
import type {
  HeartPrediction,
  RideCurves,
  RideResponse,
  RideStart,
  RidesPage,
  RidesQuery,
  RideWithSamples,
  TrainerMode,
} from './records/ride-records.ts'
import type {
  BaselineEvidence,
  CurveRange,
  HeartTestRide,
  RideEffort,
  RideHistoryEntry,
  RideSamples,
  SleepTimes,
  SpikesChange,
} from './records/ride-views.ts'
import type {
  AddWorkoutInput,
  AffectedSchedule,
  BreakDelete,
  BreakInput,
  BreakMove,
  BreakPreview,
  CalendarWeek,
  DayRange,
  GoalSchedule,
  NextWorkout,
  PlanShift,
  PlanStart,
  PreviewedWorkout,
  RemainingWorkouts,
  ReplaceWorkoutInput,
  StandingAnswers,
  UndoOptions,
  UndoResult,
  WorkoutDays,
} from './records/schedule-views.ts'
import type {
  FinishedSiteImport,
  FolderArrival,
  FolderStatus,
  ImportSiteId,
  LibraryImportStatus,
  SiteImportStatus,
  SyncStatus,
} from './records/session-state.ts'
import type { AssistantList } from './records/sign-in-records.ts'
import type { CustomWorkoutInput, Workout, WorkoutStep } from './records/workout-records.ts'

/** The calls that an open account answers. Without one they fail with "Sign in first." */
export type AccountCalls = SettingsCalls &
  LibraryCalls &
  RideCalls &
  AthleteCalls &
  ScheduleCalls &
  SyncCalls &
  IntegrationCalls &
  ImportCalls

/** The calls of one area as the operations of the service that answers them. */
export type ServiceOf<Area extends string> = {
  readonly [Call in keyof AccountCalls as Call extends `${Area}:${infer Name}` ? Name : never]: (
    ...args: Parameters<AccountCalls[Call]>
  ) => Promise<ReturnType<AccountCalls[Call]>>
}

export interface SettingsCalls {
  /** Any JSON value, or nothing for an absent key. */
  'storage:get'(key: string): unknown
  'storage:set'(key: string, value: unknown): void
  'secrets:get'(key: string): string | undefined
  'secrets:set'(key: string, value: string): void
  'secrets:delete'(key: string): void
}

export interface LibraryCalls {
  'workouts:list'(query?: LibraryQuery): WorkoutPage
  'workouts:get'(id: EntityId): Workout | undefined
  'workouts:library'(): LibraryImportStatus
  'workouts:similar'(request: SimilarRequest): SimilarWorkouts
  'workouts:rename'(id: EntityId, name: string): void
  'workouts:describe'(text: string): DescribedWorkout
  'workouts:saveCustom'(workout: CustomWorkoutInput): Workout
  'plans:list'(): PlanLibrary
  'plans:get'(id: EntityId): Plan | undefined
  'plans:library'(): LibraryImportStatus
}

export interface RideCalls {
  'rides:list'(query?: RidesQuery): RidesPage
  'rides:get'(id: EntityId): RideWithSamples | undefined
  'rides:samples'(id: EntityId): RideSamples
  'rides:save'(ride: RideWithSamples): void
  'rides:started'(start: RideStart): void
  'rides:delete'(id: EntityId): void
  'rides:rename'(id: EntityId, name: string): void
  'rides:setResponse'(id: EntityId, response: RideResponse): void
  'rides:setSpikesRestored'(id: EntityId, restored: boolean): SpikesChange
  'rides:bestCurve'(range: CurveRange): RideCurves
  'rides:history'(): readonly RideHistoryEntry[]
  'rides:efforts'(): readonly RideEffort[]
  'rides:latestTrainerMode'(): TrainerMode | undefined
  'rides:heartTests'(): readonly HeartTestRide[]
  'rides:loadCheckpoint'(): RideCheckpoint | undefined
  'rides:saveCheckpoint'(checkpoint: RideCheckpoint): void
  'rides:appendCheckpoint'(addition: CheckpointAddition): void
  'rides:clearCheckpoint'(): void
  'activity:record'(batch: ActivityBatch): void
}

export interface AthleteCalls {
  'goals:list'(): readonly Goal[]
  'goals:put'(goal: Goal): void
  'goals:schedule'(scheduleId: EntityId): GoalSchedule | undefined
  'week:list'(): readonly WeekSlot[]
  'week:put'(slot: WeekSlot): void
  'week:remove'(id: EntityId): void
  'week:logEvent'(event: RuleEvent): void
  'week:events'(since: Instant): readonly RuleEvent[]
  'week:nights'(): SleepTimes
  /** A judge's name alone stands for all its versions. */
  'week:estimate'(question: 'week', judge: string): BehaviourEstimate | undefined
  'anchors:list'(): readonly Anchor[]
  'anchors:put'(anchor: Anchor): void
  'nights:corrections'(): readonly WellnessCorrection[]
  'nights:markWrong'(night: NightCorrectionInput): WellnessCorrection
  'nights:countAgain'(provider: IntegrationProvider, day: Day): void
  'baseline:evidence'(today: Day): BaselineEvidence
  'heart:model'(): ModelFit | undefined
  'heart:predict'(steps: readonly WorkoutStep[], ftpWatts: number): HeartPrediction | undefined
}

export interface NightCorrectionInput {
  readonly provider: IntegrationProvider
  readonly day: Day
  readonly reason: WellnessCorrection['reason']
  readonly note?: string
}

export interface ScheduleCalls {
  'schedule:preview'(plan: PlanStart): readonly PreviewedWorkout[]
  'schedule:start'(plan: PlanStart): PlanSchedule
  'schedule:remove'(scheduleId: EntityId): void
  'schedule:move'(id: EntityId, date: Day): void
  'schedule:skip'(id: EntityId): void
  'schedule:restore'(id: EntityId): void
  'schedule:replaceWithRide'(id: EntityId, rideId: EntityId): void
  'schedule:undoReplace'(id: EntityId): void
  'schedule:replaceWorkout'(input: ReplaceWorkoutInput): ScheduledWorkout
  'schedule:addWorkout'(input: AddWorkoutInput): ScheduledWorkout
  'schedule:removeRide'(id: EntityId): ScheduledWorkout
  'schedule:putBack'(id: EntityId): ScheduledWorkout
  'schedule:get'(id: EntityId): ScheduledWorkout | undefined
  'schedule:active'(): PlanSchedule | undefined
  'schedule:remainingCount'(scheduleId: EntityId, from: Day): number
  'schedule:affected'(startDate: Day): readonly AffectedSchedule[]
  'schedule:nextWorkout'(scheduleId: EntityId): NextWorkout | undefined
  'schedule:shift'(shift: PlanShift): PlanSchedule
  'schedule:remainingWorkouts'(scheduleId: EntityId): RemainingWorkouts | undefined
  'schedule:changeDays'(days: WorkoutDays): readonly PlanSchedule[]
  'schedule:listBreaks'(): readonly CalendarBreak[]
  'schedule:history'(): readonly PlanSchedule[]
  'schedule:previewBreak'(input: BreakInput): BreakPreview
  'schedule:insertBreak'(input: BreakInput): CalendarBreak
  'schedule:moveBreak'(move: BreakMove): CalendarBreak
  'schedule:deleteBreak'(input: BreakDelete): void
  'schedule:applyBend'(request: BendRequest): readonly PlanChange[]
  'schedule:undoChange'(changeId: EntityId, options?: UndoOptions): UndoResult
  'schedule:undoGroup'(groupId: EntityId): UndoResult
  'schedule:setStanding'(kind: ChangeKind, on: boolean, from: 'always_tap' | 'settings'): StandingAnswers
  'schedule:changes'(range: DayRange): readonly PlanChange[]
  'schedule:changesOf'(groupId: EntityId): readonly PlanChange[]
  'schedule:standing'(): StandingAnswers
  'schedule:markSeen'(ids: readonly EntityId[], at: Instant): void
  'calendar:weeks'(range: DayRange): readonly CalendarWeek[]
}

export interface SyncCalls {
  'sync:status'(): SyncStatus
  'sync:now'(): void
  /** How many changes wait to be sent. */
  'sync:pending'(): number
}

export interface IntegrationCalls {
  'integrations:list'(): readonly Integration[]
  'integrations:linkStrava'(): LinkAnswer
  'integrations:setAutoUpload'(on: boolean): Integration
  'integrations:disconnectStrava'(): void
  'integrations:stravaArchive'(): StravaArchiveImport | null
  'integrations:sendStravaArchiveLink'(link: string): StravaArchiveImport
  'integrations:exportRide'(rideId: EntityId): RideExport
  'integrations:exportsOf'(rideId: EntityId): readonly RideExport[]
  'integrations:connectEightSleep'(signIn: TrackerSignIn): Integration
  'integrations:checkEightSleep'(): Integration
  /** True when the tracker was asked for a new night. */
  'integrations:refreshEightSleep'(): boolean
  'integrations:disconnectEightSleep'(): void
  'integrations:linkWahoo'(): LinkAnswer
  'integrations:checkWahoo'(): Integration
  'integrations:disconnectWahoo'(): void
  'integrations:linkGarmin'(): LinkAnswer
  'integrations:disconnectGarmin'(): void
  'integrations:linkOura'(): LinkAnswer
  'integrations:checkOura'(): Integration
  'integrations:disconnectOura'(): void
  'integrations:connectSleepNumber'(signIn: TrackerSignIn & { readonly side: BedSide }): Integration
  'integrations:checkSleepNumber'(): Integration
  'integrations:setSleepNumberSide'(side: BedSide): Integration
  'integrations:disconnectSleepNumber'(): void
  'integrations:wellness'(provider: IntegrationProvider, limit: number): readonly WellnessDay[]
  'integrations:wellnessDetail'(dayId: EntityId): WellnessDetail
  'integrations:assistants'(): AssistantList
  'integrations:disconnectAssistant'(id: EntityId): void
}

export interface TrackerSignIn {
  readonly email: string
  readonly password: string
}

export interface ImportCalls {
  'import:sources'(): readonly SiteSummary[]
  'import:status'(): SiteImportStatus
  /** Answers when the import has ended. */
  'import:start'(site: ImportSiteId): FinishedSiteImport
  'import:cancel'(): void
  'import:siteBounds'(bounds: SiteBounds): void
  'import:setAuto'(site: ImportSiteId, on: boolean): void
  'import:forget'(site: ImportSiteId | 'strava'): void
  'import:askStrava'(): StravaAsk
  'import:stravaSignedIn'(): boolean
  /** Nothing where no folder can be watched. */
  'folder:status'(): FolderStatus | undefined
  'folder:choose'(): void
  'folder:chooseArchive'(): ArchiveChoice
  'folder:set'(change: { readonly watching?: boolean; readonly zwift?: boolean }): void
  'folder:bringBacklog'(): void
  'folder:undo'(arrivalId: string): void
  'folder:batch'(
    batchId: string,
    offset: number,
    limit: number,
  ): { readonly items: readonly FolderArrival[]; readonly total: number }
  'folder:undoBatch'(batchId: string): void
}

/** A site whose rides can be brought in. */
export interface SiteSummary {
  readonly id: ImportSiteId
  readonly name: string
  readonly ready: boolean
  /** A whole import has finished once. */
  readonly complete: boolean
  readonly signedIn: boolean
  /** New rides are brought in every day. */
  readonly auto: boolean
  readonly last?: FinishedSiteImport
}

export interface SiteBounds {
  readonly x: number
  readonly y: number
  readonly width: number
  readonly height: number
}

export type StravaAsk =
  { readonly outcome: 'asked' | 'limited'; readonly athleteId: string } | { readonly outcome: 'cancelled' }

export type ArchiveChoice =
  | { readonly outcome: 'cancelled' | 'not-archive' }
  | {
      readonly outcome: 'done'
      readonly added: number
      readonly present: number
      readonly notRides: number
      readonly failed: number
    }
