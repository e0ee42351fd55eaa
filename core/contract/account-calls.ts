import {
  type AnswerOf,
  answer,
  type Call,
  type CallsOf,
  type CallTable,
  type InputName,
} from './call-table.ts'
import type { RuleEvent, WeekSlot } from './records/athlete-records.ts'
import type { CalendarBreak, PlanSchedule, ScheduledWorkout } from './records/calendar-records.ts'
import type { RideCheckpoint } from './records/checkpoint-records.ts'
import type { DescribedWorkout } from './records/described-workout-records.ts'
import type { BehaviourEstimate, ModelFit } from './records/estimate-records.ts'
import type { Anchor, Goal, PlanChange, WellnessCorrection } from './records/goal-records.ts'
import type {
  Integration,
  LinkAnswer,
  RideExport,
  StravaArchiveImport,
  WellnessDay,
  WellnessDetail,
} from './records/integration-records.ts'
import type { PlanLibrary, RideSuggestions, SimilarWorkouts, WorkoutPage } from './records/library-views.ts'
import type { Plan } from './records/plan-records.ts'
import type {
  HeartPrediction,
  RideCurves,
  RidesPage,
  RideWithSamples,
  TrainerMode,
} from './records/ride-records.ts'
import type {
  BaselineEvidence,
  HeartTestRide,
  RideEffort,
  RideHistoryEntry,
  RideSamples,
  SleepTimes,
  SpikesChange,
} from './records/ride-views.ts'
import type {
  AffectedSchedule,
  BreakPreview,
  CalendarWeek,
  GoalSchedule,
  PreviewedWorkout,
  RidesLeft,
  StandingAnswers,
  UndoResult,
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
import type { Workout } from './records/workout-records.ts'

export const noStandingAnswers: StandingAnswers = {
  moved: false,
  shorter: false,
  swapped: false,
  easier: false,
  harder: false,
  range: false,
  lastUsed: {},
}

/** What follows a call that succeeded. */
interface Effects {
  /** There is something to send, or something new to fetch. */
  readonly pokesSync: boolean
  /** The page's stores that read it hear of the change. */
  readonly changes?: 'rides' | 'nights' | 'plannedRides' | 'rideSamples' | 'goals'
}

const local: Effects = { pokesSync: false }
const syncs: Effects = { pokesSync: true }
const changesRides: Effects = { pokesSync: true, changes: 'rides' }
const changesNights: Effects = { pokesSync: true, changes: 'nights' }
const changesSamples: Effects = { pokesSync: false, changes: 'rideSamples' }
/** A measurement may reach a goal. */
const changesGoals: Effects = { pokesSync: true, changes: 'goals' }
const changesPlan: Effects = { pokesSync: true, changes: 'plannedRides' }

export type AccountCall<Takes extends readonly InputName[] = readonly InputName[], Answer = unknown> = Call<
  Takes,
  Answer
> &
  Effects

function call<const Takes extends readonly InputName[], Answer>(
  takes: Takes,
  answers: AnswerOf<Answer>,
  effects: Effects,
): AccountCall<Takes, Answer> {
  return { takes, answer: answers, ...effects }
}

/**
 * The calls that an open account answers: what each takes, what it answers, and what follows. The page's services, the
 * checks, the sync and the stores that hear of changes go by this table; the operation of the same name in
 * `account/open/account-services.ts` answers it. Without an account a call fails with "Sign in first.", unless it says more.
 */
export const accountCalls = {
  /** Any JSON value, or nothing for an absent key. */
  'storage:get': call(['settingKey'], answer<unknown>({ withoutAccount: undefined }), local),
  'storage:set': call(['settingKey', 'settingValue'], answer<void>(), syncs),

  'secrets:get': call(['secretKey'], answer<string | undefined>(), local),
  'secrets:set': call(['secretKey', 'secretValue'], answer<void>(), local),
  'secrets:delete': call(['secretKey'], answer<void>(), local),

  'workouts:list': call(['workoutQuery?'], answer<WorkoutPage>(), local),
  'workouts:get': call(['workoutId'], answer<Workout | undefined>(), local),
  'workouts:library': call([], answer<LibraryImportStatus>(), local),
  'workouts:similar': call(['similarRequest'], answer<SimilarWorkouts>(), local),
  'workouts:suggested': call(['today', 'usualMinutes?', 'onlyEasy?'], answer<RideSuggestions>(), local),
  'workouts:rename': call(['workoutId', 'name'], answer<void>(), changesPlan),
  'workouts:describe': call(['description'], answer<DescribedWorkout>(), local),
  'workouts:saveCustom': call(['customWorkout'], answer<Workout>(), changesPlan),

  'plans:list': call([], answer<PlanLibrary>(), local),
  'plans:get': call(['planId'], answer<Plan | undefined>(), local),
  'plans:library': call([], answer<LibraryImportStatus>(), local),

  'rides:list': call(['rideQuery?'], answer<RidesPage>(), local),
  'rides:get': call(['rideId'], answer<RideWithSamples | undefined>(), local),
  'rides:samples': call(['rideId'], answer<RideSamples>(), changesSamples),
  'rides:save': call(['ride'], answer<void>(), changesRides),
  'rides:started': call(['rideStart'], answer<void>(), local),
  'rides:delete': call(['rideId'], answer<void>(), changesRides),
  'rides:rename': call(['rideId', 'name'], answer<void>(), changesRides),
  'rides:setResponse': call(['rideId', 'rideResponse'], answer<void>(), changesRides),
  'rides:setSpikesRestored': call(['rideId', 'spikesRestored'], answer<SpikesChange>(), changesRides),
  'rides:bestCurve': call(['curveRange'], answer<RideCurves>(), local),
  'rides:history': call([], answer<readonly RideHistoryEntry[]>({ withoutAccount: [] }), local),
  'rides:efforts': call([], answer<readonly RideEffort[]>({ withoutAccount: [] }), local),
  'rides:latestTrainerMode': call([], answer<TrainerMode | undefined>(), local),
  'rides:heartTests': call([], answer<readonly HeartTestRide[]>({ withoutAccount: [] }), local),
  'rides:loadCheckpoint': call([], answer<RideCheckpoint | undefined>(), local),
  'rides:saveCheckpoint': call(['checkpoint'], answer<void>(), local),
  'rides:appendCheckpoint': call(['checkpointAddition'], answer<void>(), local),
  'rides:clearCheckpoint': call([], answer<void>(), local),

  'activity:record': call(['activityBatch'], answer<void>(), local),

  'goals:list': call([], answer<readonly Goal[]>({ withoutAccount: [] }), local),
  'goals:put': call(['goal'], answer<void>(), syncs),
  'goals:schedule': call(['scheduleId'], answer<GoalSchedule | undefined>(), local),

  'week:list': call([], answer<readonly WeekSlot[]>({ withoutAccount: [] }), local),
  'week:put': call(['weekSlot'], answer<void>(), syncs),
  'week:remove': call(['weekSlotId'], answer<void>(), syncs),
  'week:logEvent': call(['ruleEvent'], answer<void>(), syncs),
  'week:events': call(['since'], answer<readonly RuleEvent[]>({ withoutAccount: [] }), local),
  'week:nights': call([], answer<SleepTimes>({ withoutAccount: { nights: [], total: 0 } }), local),
  'week:estimate': call(
    ['estimateQuestion', 'judge'],
    answer<BehaviourEstimate | undefined>({ withoutAccount: undefined }),
    local,
  ),

  'anchors:list': call([], answer<readonly Anchor[]>({ withoutAccount: [] }), local),
  'anchors:put': call(['anchor'], answer<void>(), changesGoals),

  'nights:corrections': call([], answer<readonly WellnessCorrection[]>({ withoutAccount: [] }), local),
  'nights:markWrong': call(['nightCorrection'], answer<WellnessCorrection>(), changesNights),
  'nights:countAgain': call(['provider', 'night'], answer<void>(), changesNights),

  'baseline:evidence': call(
    ['today'],
    answer<BaselineEvidence>({ withoutAccount: { rides: [], peaks: [], nights: [] } }),
    local,
  ),

  'heart:model': call([], answer<ModelFit | undefined>(), local),
  'heart:predict': call(['steps', 'ftpWatts'], answer<HeartPrediction | undefined>(), local),

  'schedule:preview': call(['planStart'], answer<readonly PreviewedWorkout[]>(), local),
  'schedule:start': call(['planStart'], answer<PlanSchedule>(), changesPlan),
  'schedule:remove': call(['scheduleId'], answer<void>(), changesPlan),
  'schedule:move': call(['scheduledWorkoutId', 'date'], answer<void>(), changesPlan),
  'schedule:skip': call(['scheduledWorkoutId'], answer<void>(), changesPlan),
  'schedule:restore': call(['scheduledWorkoutId'], answer<void>(), changesPlan),
  'schedule:replaceWithRide': call(['scheduledWorkoutId', 'rideId'], answer<void>(), changesPlan),
  'schedule:undoReplace': call(['scheduledWorkoutId'], answer<void>(), changesPlan),
  'schedule:replaceWorkout': call(['replaceWorkout'], answer<ScheduledWorkout>(), changesPlan),
  'schedule:addWorkout': call(['addWorkout'], answer<ScheduledWorkout>(), changesPlan),
  'schedule:removeRide': call(['scheduledWorkoutId'], answer<ScheduledWorkout>(), changesPlan),
  'schedule:putBack': call(['scheduledWorkoutId'], answer<ScheduledWorkout>(), changesPlan),
  'schedule:get': call(['scheduledWorkoutId'], answer<ScheduledWorkout | undefined>(), local),
  'schedule:active': call([], answer<PlanSchedule | undefined>(), local),
  'schedule:remainingCount': call(['scheduleId', 'date'], answer<number>(), local),
  'schedule:affected': call(['startDate'], answer<readonly AffectedSchedule[]>(), local),
  'schedule:nextWorkout': call(['scheduleId'], answer<RidesLeft | undefined>(), local),
  'schedule:shift': call(['planShift'], answer<PlanSchedule>(), changesPlan),
  'schedule:remainingWorkouts': call(['scheduleId'], answer<RidesLeft | undefined>(), local),
  'schedule:changeDays': call(['workoutDays'], answer<readonly PlanSchedule[]>(), changesPlan),
  'schedule:listBreaks': call([], answer<readonly CalendarBreak[]>(), local),
  'schedule:history': call([], answer<readonly PlanSchedule[]>({ withoutAccount: [] }), local),
  'schedule:previewBreak': call(['breakInput'], answer<BreakPreview>(), local),
  'schedule:insertBreak': call(['breakInput'], answer<CalendarBreak>(), changesPlan),
  'schedule:moveBreak': call(['breakMove'], answer<CalendarBreak>(), changesPlan),
  'schedule:deleteBreak': call(['breakDelete'], answer<void>(), changesPlan),
  'schedule:applyBend': call(['bendRequest'], answer<readonly PlanChange[]>(), changesPlan),
  'schedule:undoChange': call(['changeId', 'undoOptions?'], answer<UndoResult>(), changesPlan),
  'schedule:undoGroup': call(['groupId'], answer<UndoResult>(), changesPlan),
  /** What was asked until now may be made at once. */
  'schedule:setStanding': call(
    ['changeKind', 'standing', 'standingFrom'],
    answer<StandingAnswers>(),
    changesPlan,
  ),
  'schedule:changes': call(['dayRange'], answer<readonly PlanChange[]>({ withoutAccount: [] }), local),
  'schedule:changesOf': call(['groupId'], answer<readonly PlanChange[]>({ withoutAccount: [] }), local),
  'schedule:standing': call([], answer<StandingAnswers>({ withoutAccount: noStandingAnswers }), local),
  'schedule:markSeen': call(['seenChanges', 'seenAt'], answer<void>(), syncs),

  'calendar:weeks': call(['dayRange'], answer<readonly CalendarWeek[]>(), local),

  'sync:status': call([], answer<SyncStatus>(), local),
  'sync:now': call([], answer<void>(), local),
  /** How many changes wait to be sent. */
  'sync:pending': call([], answer<number>(), local),

  'integrations:list': call([], answer<readonly Integration[]>(), local),
  'integrations:linkStrava': call([], answer<LinkAnswer>(), local),
  'integrations:setAutoUpload': call(['setting'], answer<Integration>(), local),
  'integrations:disconnectStrava': call([], answer<void>(), local),
  'integrations:stravaArchive': call([], answer<StravaArchiveImport | null>(), local),
  'integrations:sendStravaArchiveLink': call(['archiveLink'], answer<StravaArchiveImport>(), local),
  'integrations:exportRide': call(['rideId'], answer<RideExport>(), syncs),
  'integrations:exportsOf': call(['rideId'], answer<readonly RideExport[]>(), local),
  'integrations:connectEightSleep': call(['trackerSignIn'], answer<Integration>(), syncs),
  'integrations:checkEightSleep': call([], answer<Integration>(), syncs),
  /** True when the tracker was asked for a new night. */
  'integrations:refreshEightSleep': call([], answer<boolean>(), local),
  'integrations:disconnectEightSleep': call([], answer<void>(), syncs),
  'integrations:linkWahoo': call([], answer<LinkAnswer>(), local),
  'integrations:checkWahoo': call([], answer<Integration>(), syncs),
  'integrations:disconnectWahoo': call([], answer<void>(), local),
  'integrations:linkGarmin': call([], answer<LinkAnswer>(), local),
  'integrations:disconnectGarmin': call([], answer<void>(), syncs),
  'integrations:linkOura': call([], answer<LinkAnswer>(), local),
  'integrations:checkOura': call([], answer<Integration>(), syncs),
  'integrations:disconnectOura': call([], answer<void>(), syncs),
  'integrations:connectSleepNumber': call(['sleepNumberSignIn'], answer<Integration>(), syncs),
  'integrations:checkSleepNumber': call([], answer<Integration>(), syncs),
  'integrations:setSleepNumberSide': call(['side'], answer<Integration>(), syncs),
  'integrations:disconnectSleepNumber': call([], answer<void>(), syncs),
  'integrations:wellness': call(['provider', 'nightLimit'], answer<readonly WellnessDay[]>(), local),
  'integrations:wellnessDetail': call(['nightId'], answer<WellnessDetail>(), local),
  'integrations:assistants': call([], answer<AssistantList>(), local),
  'integrations:disconnectAssistant': call(['assistantId'], answer<void>(), local),

  'import:sources': call([], answer<readonly SiteSummary[]>(), local),
  'import:status': call([], answer<SiteImportStatus>(), local),
  /** Answers when the import has ended. */
  'import:start': call(['site'], answer<FinishedSiteImport>(), local),
  'import:cancel': call([], answer<void>(), local),
  'import:siteBounds': call(['siteBounds'], answer<void>(), local),
  'import:setAuto': call(['site', 'setting'], answer<void>(), local),
  'import:forget': call(['siteOrStrava'], answer<void>(), local),
  'import:askStrava': call([], answer<StravaAsk>(), local),
  'import:stravaSignedIn': call([], answer<boolean>(), local),

  /** Nothing where no folder can be watched. */
  'folder:status': call([], answer<FolderStatus | undefined>(), local),
  'folder:choose': call([], answer<void>(), local),
  'folder:chooseArchive': call([], answer<ArchiveChoice>(), local),
  'folder:set': call(['folderChange'], answer<void>(), local),
  'folder:bringBacklog': call([], answer<void>(), local),
  'folder:undo': call(['arrivalId'], answer<void>(), local),
  'folder:batch': call(
    ['batchId', 'arrivalOffset', 'arrivalLimit'],
    answer<{ readonly items: readonly FolderArrival[]; readonly total: number }>(),
    local,
  ),
  'folder:undoBatch': call(['batchId'], answer<void>(), local),
} as const satisfies CallTable

export type AccountCalls = CallsOf<typeof accountCalls>

/** The calls of one area as the operations of the service that answers them. */
export type ServiceOf<Area extends string> = {
  readonly [Call in keyof AccountCalls as Call extends `${Area}:${infer Name}` ? Name : never]: (
    ...args: Parameters<AccountCalls[Call]>
  ) => Promise<ReturnType<AccountCalls[Call]>>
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

type StravaAsk =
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
