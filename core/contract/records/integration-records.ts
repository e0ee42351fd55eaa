import * as z from 'zod/mini'
import {
  day,
  email,
  entityId,
  flag,
  type Infer,
  instant,
  json,
  list,
  map,
  matching,
  nullable,
  number,
  oneOf,
  optional,
  pair,
  record,
  text,
  whole,
} from './fields.ts'

const integrationProviders = ['strava', 'eight_sleep', 'wahoo', 'oura', 'sleep_number', 'garmin'] as const
export const IntegrationProvider = oneOf(integrationProviders)
export type IntegrationProvider = Infer<typeof IntegrationProvider>

export const BedSide = oneOf(['left', 'right'])
export type BedSide = Infer<typeof BedSide>

/** The rider's link to an outside service. */
export const Integration = record({
  id: entityId,
  provider: IntegrationProvider,
  athleteName: optional(text(200)),
  connectedAt: instant,
  autoUpload: flag,
  canImport: optional(flag),
  canUpload: optional(flag),
  revokedAt: optional(instant),
  lastCheckedAt: optional(instant),
  lastError: optional(text(500)),
  latestDay: optional(day),
  historyReadAt: optional(instant),
  bedSide: optional(BedSide),
})
export type Integration = Infer<typeof Integration>

export const AutoUploadBody = record({ autoUpload: flag })
export type AutoUploadBody = Infer<typeof AutoUploadBody>

const timeZone = matching(/^[\w+/-]{1,64}$/, 'Expected a time zone like Europe/London')

export const EightSleepSignIn = record({ email, password: passwordFor('Eight Sleep'), timeZone })
export type EightSleepSignIn = Infer<typeof EightSleepSignIn>

export const SleepNumberSignIn = record({
  email,
  password: passwordFor('Sleep Number'),
  timeZone,
  side: BedSide,
})
export type SleepNumberSignIn = Infer<typeof SleepNumberSignIn>

export const SideBody = record({ side: BedSide })
export type SideBody = Infer<typeof SideBody>

/** The page where the rider grants a link, and until when it holds. */
export const LinkAnswer = record({ url: z.url(), expiresAt: instant })
export type LinkAnswer = Infer<typeof LinkAnswer>

const daySeconds = optional(whole(0, 86_400))

/** One night of one tracker. */
export const WellnessDay = record({
  id: entityId,
  provider: IntegrationProvider,
  day,
  sleepScore: optional(number(0, 100)),
  sleepSeconds: daySeconds,
  timeInBedSeconds: daySeconds,
  deepSeconds: daySeconds,
  remSeconds: daySeconds,
  lightSeconds: daySeconds,
  awakeSeconds: daySeconds,
  hrvMs: optional(number(0, 500)),
  restingHeartRate: optional(number(0, 250)),
  respiratoryRate: optional(number(0, 80)),
  readinessScore: optional(number(0, 100)),
  bedTempC: optional(number(-20, 60)),
  roomTempC: optional(number(-20, 60)),
  tossAndTurns: optional(whole(0, 10_000)),
  latencyAsleepSeconds: daySeconds,
  latencyOutSeconds: daySeconds,
  snoreSeconds: daySeconds,
  sleepDebtSeconds: optional(whole(-86_400, 86_400)),
  sleepStart: optional(instant),
  sleepEnd: optional(instant),
  /** From the end of the last ride. */
  rideToBedSeconds: optional(whole(0, 64_800)),
  lastRideId: optional(entityId),
  rideToBedSource: optional(oneOf(['ride', 'wearable'])),
  createdAt: instant,
  updatedAt: instant,
})
export type WellnessDay = Infer<typeof WellnessDay>

export const SleepStage = oneOf(['awake', 'light', 'deep', 'rem', 'out'])
export type SleepStage = Infer<typeof SleepStage>

const points = optional(list(pair(instant, number()), 2000))
const moments = optional(list(instant, 500))

export const NightSeries = record({
  heartRate: points,
  rmssd: points,
  respiratoryRate: points,
  stages: optional(list(record({ stage: SleepStage, seconds: whole(0) }), 500)),
  snoring: optional(list(record({ level: oneOf(['none', 'medium', 'heavy']), seconds: whole(0) }), 500)),
  tossAndTurns: moments,
  shortAwakenings: moments,
})
export type NightSeries = Infer<typeof NightSeries>

export const NightMeasure = record({
  current: optional(number()),
  average: optional(number()),
  lower: optional(number()),
  upper: optional(number()),
  score: optional(number()),
})
export type NightMeasure = Infer<typeof NightMeasure>

const clockReading = matching(/^\d{2}:\d{2}(?::\d{2})?$/, 'Expected a clock time like 21:30')
const routineTime = optional(record({ current: clockReading, average: clockReading }))
const dayWindow = optional(record({ start: clockReading, end: clockReading }))

/** The tracker's own reading of a night. */
export const NightSummary = record({
  score: optional(number()),
  qualityScore: optional(number()),
  routineScore: optional(number()),
  measures: map(NightMeasure, 40),
  routine: optional(
    record({
      bedtime: routineTime,
      sleepStart: routineTime,
      wakeUp: routineTime,
      latencyAsleepSeconds: optional(NightMeasure),
      latencyOutSeconds: optional(NightMeasure),
    }),
  ),
  sleepDebt: optional(record({ dailySeconds: number(), baselineSeconds: number() })),
  windows: optional(record({ exercise: dayWindow, cognitive: dayWindow })),
  chronotype: optional(text(40)),
  socialJetlagSeconds: optional(number()),
  tags: list(record({ id: text(40), name: text(80), source: optional(text(40)) }), 20),
})
export type NightSummary = Infer<typeof NightSummary>

/** A night in full; `raw` is the provider's own data as received. */
export const WellnessDetail = record({
  id: entityId,
  provider: IntegrationProvider,
  day,
  series: NightSeries,
  summary: NightSummary,
  raw: map(json),
})
export type WellnessDetail = Infer<typeof WellnessDetail>

/** The sending of one ride to one provider. */
export const RideExport = record({
  id: entityId,
  rideId: entityId,
  provider: IntegrationProvider,
  status: oneOf(['queued', 'uploading', 'done', 'duplicate', 'failed']),
  providerActivityId: optional(text(40)),
  lastError: optional(text(500)),
  attempts: whole(0),
  createdAt: instant,
  updatedAt: instant,
})
export type RideExport = Infer<typeof RideExport>

const stravaAthleteId = matching(/^\d{1,20}$/, 'Expected a Strava athlete id')

export const ArchiveRequestBody = record({ athleteId: stravaAthleteId })
export type ArchiveRequestBody = Infer<typeof ArchiveRequestBody>

/** The download link from Strava's e-mail. */
export const ArchiveLinkBody = record({ url: text(4096, 1) })
export type ArchiveLinkBody = Infer<typeof ArchiveLinkBody>

export const StravaArchiveImport = record({
  athleteId: stravaAthleteId,
  status: oneOf(['waiting', 'importing', 'done', 'failed']),
  requestedAt: optional(instant),
  startedAt: optional(instant),
  finishedAt: optional(instant),
  progress: optional(record({ done: whole(), total: whole() })),
  report: optional(record({ added: whole(), present: whole(), notRides: whole(), failed: whole() })),
  error: optional(text()),
  failure: optional(oneOf(['expired', 'not-archive', 'other'])),
})
export type StravaArchiveImport = Infer<typeof StravaArchiveImport>

export const ArchiveAnswer = record({ archive: nullable(StravaArchiveImport) })
export type ArchiveAnswer = Infer<typeof ArchiveAnswer>

/* @__NO_SIDE_EFFECTS__ */
function passwordFor(service: string) {
  return text(200, 1, { short: `Enter your ${service} password` })
}
