import * as z from 'zod/mini'
import {
  entityId,
  flag,
  type Infer,
  instant,
  json,
  list,
  map,
  nullable,
  number,
  oneOf,
  optional,
  pair,
  queryWhole,
  record,
  text,
  trimmedText,
  whole,
} from './fields.ts'
import { rideLimits, shapePointLimit } from './limits.ts'
import { rideSamples, rrIntervals } from './ride-samples.ts'
import { WorkoutStep, WorkoutTitleText } from './workout-records.ts'

export type { RideSample, RrInterval } from './ride-samples.ts'

const seconds = number(0)
const bpm = number(0, 250)
const bpmDifference = number(-250, 250)
const rideSecond = whole(0, rideLimits.samples)

export const baselineSources = [
  'formula',
  'history',
  'ramp_test',
  'benchmark',
  'nights',
  'provider',
  'rider',
  'derived',
  'power_rides',
] as const
/** Where a number about the rider came from. */
export const BaselineSource = oneOf(baselineSources)
export type BaselineSource = Infer<typeof BaselineSource>

/** The load of a ride without power. */
export const RideLoadEstimate = record({
  from: oneOf(['speed', 'heartRate']),
  avgPowerWatts: optional(number(0, 5000)),
  effortLow: number(0),
  effortHigh: number(0),
  loadLow: number(0),
  loadHigh: number(0),
  riderKg: optional(number(0, 500)),
  maxHeartRateBpm: optional(number(0, 260)),
  restingHeartRateBpm: optional(number(0, 260)),
  thresholdHeartRateBpm: optional(number(0, 260)),
  maxHeartRateFrom: optional(BaselineSource),
  restingHeartRateFrom: optional(BaselineSource),
  thresholdHeartRateFrom: optional(BaselineSource),
  thresholdHeartRateRides: optional(whole(1)),
})
export type RideLoadEstimate = Infer<typeof RideLoadEstimate>

export const RideMetrics = record({
  durationSeconds: seconds,
  powerSeconds: seconds,
  avgPowerWatts: number(),
  maxPowerWatts: number(),
  weightedPowerWatts: number(),
  effort: number(),
  load: number(),
  kilojoules: number(),
  distanceKm: number(),
  avgHeartRateBpm: optional(number()),
  maxHeartRateBpm: optional(number()),
  avgCadenceRpm: optional(number()),
  secondsInZone: list(number(), 7, 7),
  estimate: optional(RideLoadEstimate),
})
export type RideMetrics = Infer<typeof RideMetrics>

const curve = list(nullable(number()), 14, 14)
/** One entry for each curve duration, null where the ride is shorter. */
export const RideCurves = record({ power: curve, weighted: curve })
export type RideCurves = Infer<typeof RideCurves>

export const RampTestOutcome = record({
  ftpWatts: whole(0, 3000),
  bestMinuteWatts: whole(0, 3000),
  topTargetWatts: whole(0, 3000),
  factor: number(0.5, 1),
  topPct: whole(0, 1000),
  rampSeconds: rideSecond,
  peakHeartRateBpm: optional(whole(30, 250)),
})
export type RampTestOutcome = Infer<typeof RampTestOutcome>

export const HeartTestStage = record({
  pct: whole(40, 95),
  targetBpm: whole(40, 240),
  watts: optional(whole(0, 3000)),
  bpm: optional(whole(30, 250)),
  reached: flag,
})
export type HeartTestStage = Infer<typeof HeartTestStage>

export const HeartTestOutcome = record({
  stages: list(HeartTestStage, 3, 3),
  recoveryBpm: optional(whole(-100, 150)),
  howHard: optional(whole(1, 5)),
  maxHeartRateBpm: whole(100, 250),
  riderMaxHeartRateBpm: whole(100, 250),
  newSeries: flag,
})
export type HeartTestOutcome = Infer<typeof HeartTestOutcome>

export const RideTest = z.discriminatedUnion('kind', [
  record({ kind: z.literal('ramp'), result: optional(RampTestOutcome) }),
  record({ kind: z.literal('heart'), result: optional(HeartTestOutcome) }),
])
export type RideTest = Infer<typeof RideTest>

export const HeartPrediction = record({
  modelFitId: entityId,
  predictedAt: instant,
  ftpWatts: number(0, 5000),
  meanBpm: bpm,
  bandBpm: bpm,
  steps: list(record({ index: whole(0), meanBpm: bpm }), rideLimits.steps),
  horizons: list(record({ atSecond: whole(0), horizonSeconds: whole(0), bpm }), 100),
})
export type HeartPrediction = Infer<typeof HeartPrediction>

export const HeartObservation = record({
  modelFitId: entityId,
  keptSeconds: whole(0),
  actualBpm: bpm,
  expectedBpm: bpm,
  bandBpm: bpm,
  meanResidualBpm: bpmDifference,
  z: number(-20, 20),
  unusual: flag,
  confidence: oneOf(['usual', 'low']),
  modelRides: whole(0),
  hrr60Count: whole(0),
  horizonErrors: list(record({ atSecond: whole(0), horizonSeconds: whole(0), errorBpm: bpmDifference }), 100),
  driftResidualBpmPerHour: optional(bpmDifference),
  hrr60MedianBpm: optional(bpmDifference),
  tauRideSeconds: optional(number(0, 600)),
})
export type HeartObservation = Infer<typeof HeartObservation>

export const NoHeartVerdict = oneOf([
  'no_model',
  'no_heart_rate',
  'strap',
  'too_short',
  'test',
  'no_response',
])
export type NoHeartVerdict = Infer<typeof NoHeartVerdict>

/** What the heart-rate model expected of a ride and what came; `none` says why there is no verdict. */
export const RideHeartResponse = record({
  predicted: optional(HeartPrediction),
  observed: optional(HeartObservation),
  none: optional(NoHeartVerdict),
})
export type RideHeartResponse = Infer<typeof RideHeartResponse>

export const rideSources = ['file', 'trainerroad', 'zwift', 'wahoo', 'garmin', 'strava'] as const
export const RideSource = oneOf(rideSources)
export type RideSource = Infer<typeof RideSource>

const note = text(rideLimits.noteLength, 1)
export const SourceFeedback = record({
  site: RideSource,
  felt: optional(oneOf(['easy', 'moderate', 'hard', 'very_hard', 'all_out'])),
  stopReasons: optional(list(text(rideLimits.textLength, 1), rideLimits.stopReasons, 1)),
  text: optional(note),
  notes: optional(note),
})
export type SourceFeedback = Infer<typeof SourceFeedback>

export const RideDeviceRole = oneOf(['trainer', 'power', 'heartRate', 'cadence'])
export type RideDeviceRole = Infer<typeof RideDeviceRole>

const deviceText = text(rideLimits.deviceTextLength)

export const RideDevice = record({
  roles: list(RideDeviceRole, 4, 1),
  name: deviceText,
  manufacturer: optional(deviceText),
  model: optional(deviceText),
  firmware: optional(deviceText),
  calibratedAt: optional(instant),
  canCalibrate: optional(flag),
})
export type RideDevice = Infer<typeof RideDevice>

/** The rider's answers after a ride. */
export const RideResponse = record({
  answeredAt: instant,
  editedAt: optional(instant),
  rpe: optional(whole(1, 5)),
  rpeProposed: optional(whole(1, 5)),
  legs: optional(oneOf(['fresh', 'normal', 'heavy'])),
  room: optional(oneOf(['comfortable', 'warm', 'too_hot'])),
  endedWhy: optional(oneOf(['time', 'gassed', 'sick', 'equipment'])),
  turnedDownWhy: optional(oneOf(['too_hard', 'hurt', 'not_feeling_it', 'equipment'])),
  gutTrouble: optional(flag),
  weightBeforeKg: optional(number(20, 300)),
  weightAfterKg: optional(number(20, 300)),
})
export type RideResponse = Infer<typeof RideResponse>

export const RrVerdict = oneOf(['settling', 'settled', 'losing_contact', 'never_settled', 'heart_rate_only'])
export type RrVerdict = Infer<typeof RrVerdict>

export const RideRr = record({
  id: entityId,
  verdict: optional(RrVerdict),
  settledSeconds: optional(number(0, rideLimits.samples)),
  intervals: rrIntervals,
})
export type RideRr = Infer<typeof RideRr>

/** The decoded messages of the file that a ride came from. */
export const RideRaw = record({
  id: entityId,
  format: z.literal('fit'),
  fileName: optional(text(rideLimits.textLength, 1)),
  messages: map(list(json)),
})
export type RideRaw = Infer<typeof RideRaw>

/** Mean power in equal slices of the ride's time, null for a slice without power. */
const RideShape = list(nullable(whole(0, rideLimits.watts)), shapePointLimit)

export const WorkInterval = record({
  startSeconds: rideSecond,
  seconds: whole(1, rideLimits.samples),
  targetWatts: whole(0, rideLimits.watts),
  avgPowerWatts: optional(whole(0, rideLimits.watts)),
  avgHeartRateBpm: optional(whole(20, 260)),
})
export type WorkInterval = Infer<typeof WorkInterval>

export const PowerSpike = record({ start: rideSecond, seconds: whole(1, 10), peakWatts: number(0, 100_000) })
export type PowerSpike = Infer<typeof PowerSpike>

export const PowerSpikes = record({ spikes: list(PowerSpike, 200, 1), restored: optional(flag) })
export type PowerSpikes = Infer<typeof PowerSpikes>

export const TrainerMode = oneOf(['erg', 'resistance'])
export type TrainerMode = Infer<typeof TrainerMode>

/** Latitude, then longitude. */
const RideRoute = list(pair(number(-90, 90), number(-180, 180)), 200, 2)

/** A ride without its samples. */
export const Ride = record({
  id: entityId,
  startedAt: instant,
  endedAt: instant,
  workoutId: optional(entityId),
  workoutName: optional(text(rideLimits.textLength)),
  workoutTitle: optional(WorkoutTitleText),
  ftpWatts: number(0),
  riderWeightKg: optional(number(20, 400)),
  riderMaxHeartRateBpm: optional(whole(30, 260)),
  riderThresholdHeartRateBpm: optional(whole(30, 260)),
  riderRestingHeartRateBpm: optional(whole(20, 200)),
  plannedSeconds: optional(seconds),
  steps: optional(list(WorkoutStep, rideLimits.steps)),
  endedEarly: flag,
  scheduledWorkoutId: optional(entityId),
  test: optional(RideTest),
  trainerMode: optional(TrainerMode),
  powerSpikes: optional(PowerSpikes),
  outdoor: optional(flag),
  source: optional(RideSource),
  sourceId: optional(text(rideLimits.idLength, 1)),
  shape: optional(RideShape),
  shapeSeconds: optional(whole(1, 2 * rideLimits.samples)),
  heartRatePeakBpm: optional(whole(30, 260)),
  /** Seconds in each band of 5 W. */
  powerHistogram: optional(list(rideSecond, 601)),
  /** Seconds at each bpm from 30. */
  heartRateHistogram: optional(list(rideSecond, 201)),
  route: optional(RideRoute),
  work: optional(list(WorkInterval, 100)),
  devices: optional(list(RideDevice, rideLimits.devices)),
  response: optional(RideResponse),
  heart: optional(RideHeartResponse),
  sourceFeedback: optional(SourceFeedback),
  metrics: RideMetrics,
  createdAt: instant,
  updatedAt: instant,
})
export type Ride = Infer<typeof Ride>

export const RideWithCurves = z.extend(Ride, { curves: optional(RideCurves) })
export type RideWithCurves = Infer<typeof RideWithCurves>

export const RideWithSamples = z.extend(RideWithCurves, {
  samples: rideSamples,
  rr: optional(RideRr),
  raw: optional(RideRaw),
})
export type RideWithSamples = Infer<typeof RideWithSamples>

export const RideToPush = z.extend(RideWithSamples, { samples: optional(rideSamples) })
export type RideToPush = Infer<typeof RideToPush>

/** Where the samples of a ride can be fetched, and until when. */
export const SamplesLink = record({ url: optional(z.url()), expiresAt: optional(instant) })
export type SamplesLink = Infer<typeof SamplesLink>

export const RidesQuery = record({
  offset: optional(queryWhole(0)),
  limit: optional(queryWhole(0, 200)),
  since: optional(instant),
  until: optional(instant),
  name: optional(trimmedText(1000, 1)),
  place: optional(oneOf(['indoor', 'outdoor'])),
})
export type RidesQuery = Infer<typeof RidesQuery>

export const RidesPage = record({ items: list(Ride), total: whole(0) })
export type RidesPage = Infer<typeof RidesPage>

/** Sent when a ride begins; `workoutId` is null for a ride without a workout. */
export const RideStart = record({ id: entityId, startedAt: instant, workoutId: nullable(entityId) })
export type RideStart = Infer<typeof RideStart>
