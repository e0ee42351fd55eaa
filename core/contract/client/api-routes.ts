import {
  ActivityBatch,
  InstallActivityBatch,
  InstallProblemReport,
  ProblemReport,
  ReportReceipt,
} from '../records/activity-records.ts'
import { AthleteUpdate, ServerAthlete } from '../records/athlete-records.ts'
import { DescribedWorkout, WorkoutDescription } from '../records/described-workout-records.ts'
import { instant, type Kind, list, optional, record, text } from '../records/fields.ts'
import {
  ArchiveAnswer,
  ArchiveLinkBody,
  ArchiveRequestBody,
  AutoUploadBody,
  EightSleepSignIn,
  Integration,
  LinkAnswer,
  RideExport,
  SideBody,
  SleepNumberSignIn,
  StravaArchiveImport,
  WellnessDetail,
} from '../records/integration-records.ts'
import { RideStart, RidesPage, RidesQuery, RideWithSamples, SamplesLink } from '../records/ride-records.ts'
import {
  AccountUser,
  AssistantList,
  AuthSession,
  AuthTokens,
  EmailSignInFinish,
  EmailSignInStart,
  OkBody,
  PasswordSignIn,
  RefreshTokenBody,
  Registration,
  SignInRequest,
} from '../records/sign-in-records.ts'
import { CatalogPage, PullPage, PullQuery, PushBody, PushResult } from '../records/sync-records.ts'
import { WaitlistSignup } from '../records/waitlist-records.ts'

export interface ApiRoute {
  readonly method: 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE'
  /** `:name` stands for a value of the request. */
  readonly path: string
  /** Needs a signed-in rider. */
  readonly auth: boolean
  readonly body?: Kind
  readonly query?: Kind
  readonly response: Kind
}

const Health = record({ ok: OkBody.shape.ok, version: text(), lastBackupAt: optional(instant) })

/** The server's HTTP API. */
export const apiRoutes = {
  health: open('GET', '/health', { response: Health }),

  'auth.register': open('POST', '/auth/register', { body: Registration, response: AuthSession }),
  'auth.login': open('POST', '/auth/login', { body: PasswordSignIn, response: AuthSession }),
  'auth.email.start': open('POST', '/auth/email', { body: EmailSignInStart, response: SignInRequest }),
  'auth.email.finish': open('POST', '/auth/email/finish', { body: EmailSignInFinish, response: AuthSession }),
  'auth.refresh': open('POST', '/auth/refresh', { body: RefreshTokenBody, response: AuthTokens }),
  'auth.logout': signedIn('POST', '/auth/logout', { body: RefreshTokenBody, response: OkBody }),
  'auth.me': signedIn('GET', '/auth/me', { response: AccountUser }),

  'assistants.list': signedIn('GET', '/assistants', { response: AssistantList }),
  'assistants.disconnect': signedIn('DELETE', '/assistants/:id', { response: OkBody }),

  'athlete.get': signedIn('GET', '/athlete', { response: ServerAthlete }),
  'athlete.update': signedIn('PATCH', '/athlete', { body: AthleteUpdate, response: ServerAthlete }),

  'catalog.pull': signedIn('GET', '/catalog/pull', { query: PullQuery, response: CatalogPage }),
  'sync.push': signedIn('POST', '/sync/push', { body: PushBody, response: PushResult }),
  'sync.pull': signedIn('GET', '/sync/pull', { query: PullQuery, response: PullPage }),

  'rides.list': signedIn('GET', '/rides', { query: RidesQuery, response: RidesPage }),
  'rides.get': signedIn('GET', '/rides/:id', { response: RideWithSamples }),
  'rides.samples': signedIn('GET', '/rides/:id/samples', { response: SamplesLink }),
  'rides.started': signedIn('POST', '/rides/started', { body: RideStart, response: OkBody }),
  'rides.exportToStrava': signedIn('POST', '/rides/:id/exports/strava', { response: RideExport }),

  'activity.events': signedIn('POST', '/activity/events', { body: ActivityBatch, response: OkBody }),
  'activity.installEvents': open('POST', '/activity/install-events', {
    body: InstallActivityBatch,
    response: OkBody,
  }),
  'problems.report': signedIn('POST', '/problems', { body: ProblemReport, response: ReportReceipt }),
  'problems.reportSignedOut': open('POST', '/problems/signed-out', {
    body: InstallProblemReport,
    response: ReportReceipt,
  }),

  'workouts.describe': signedIn('POST', '/workouts/describe', {
    body: WorkoutDescription,
    response: DescribedWorkout,
  }),
  'wellness.get': signedIn('GET', '/wellness/:id', { response: WellnessDetail }),

  'integrations.list': signedIn('GET', '/integrations', { response: list(Integration) }),
  'integrations.strava.link': signedIn('POST', '/integrations/strava/link', { response: LinkAnswer }),
  'integrations.strava.update': signedIn('PATCH', '/integrations/strava', {
    body: AutoUploadBody,
    response: Integration,
  }),
  'integrations.strava.disconnect': signedIn('DELETE', '/integrations/strava', { response: OkBody }),
  'integrations.stravaArchive.get': signedIn('GET', '/integrations/strava/archive', {
    response: ArchiveAnswer,
  }),
  'integrations.stravaArchive.request': signedIn('POST', '/integrations/strava/archive', {
    body: ArchiveRequestBody,
    response: StravaArchiveImport,
  }),
  'integrations.stravaArchive.link': signedIn('POST', '/integrations/strava/archive/link', {
    body: ArchiveLinkBody,
    response: StravaArchiveImport,
  }),
  'integrations.eightSleep.connect': signedIn('POST', '/integrations/eight-sleep', {
    body: EightSleepSignIn,
    response: Integration,
  }),
  'integrations.eightSleep.check': signedIn('POST', '/integrations/eight-sleep/check', {
    response: Integration,
  }),
  'integrations.eightSleep.disconnect': signedIn('DELETE', '/integrations/eight-sleep', { response: OkBody }),
  'integrations.sleepNumber.connect': signedIn('POST', '/integrations/sleep-number', {
    body: SleepNumberSignIn,
    response: Integration,
  }),
  'integrations.sleepNumber.check': signedIn('POST', '/integrations/sleep-number/check', {
    response: Integration,
  }),
  'integrations.sleepNumber.side': signedIn('PUT', '/integrations/sleep-number/side', {
    body: SideBody,
    response: Integration,
  }),
  'integrations.sleepNumber.disconnect': signedIn('DELETE', '/integrations/sleep-number', {
    response: OkBody,
  }),
  'integrations.wahoo.link': signedIn('POST', '/integrations/wahoo/link', { response: LinkAnswer }),
  'integrations.wahoo.check': signedIn('POST', '/integrations/wahoo/check', { response: Integration }),
  'integrations.wahoo.disconnect': signedIn('DELETE', '/integrations/wahoo', { response: OkBody }),
  'integrations.garmin.link': signedIn('POST', '/integrations/garmin/link', { response: LinkAnswer }),
  'integrations.garmin.disconnect': signedIn('DELETE', '/integrations/garmin', { response: OkBody }),
  'integrations.oura.link': signedIn('POST', '/integrations/oura/link', { response: LinkAnswer }),
  'integrations.oura.check': signedIn('POST', '/integrations/oura/check', { response: Integration }),
  'integrations.oura.disconnect': signedIn('DELETE', '/integrations/oura', { response: OkBody }),

  'site.waitlist': open('POST', '/api/site/waitlist', { body: WaitlistSignup, response: OkBody }),
} as const satisfies Readonly<Record<string, ApiRoute>>

export type RouteName = keyof typeof apiRoutes

type Records = Pick<ApiRoute, 'body' | 'query' | 'response'>

function open<Path extends string, const Kinds extends Records>(
  method: ApiRoute['method'],
  path: Path,
  kinds: Kinds,
) {
  return { method, path, auth: false, ...kinds }
}

function signedIn<Path extends string, const Kinds extends Records>(
  method: ApiRoute['method'],
  path: Path,
  kinds: Kinds,
) {
  return { method, path, auth: true, ...kinds }
}
