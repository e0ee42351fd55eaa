import type { EntityId } from '../../base/ids.ts'
import type { HeartPrediction, RideDevice, RideSample, RrInterval, TrainerMode } from './ride-records.ts'
import type { WorkoutStep, WorkoutText } from './workout-records.ts'

/** Everything that a ride in progress needs to go on after the application was closed or fell over. */
export interface RideCheckpoint {
  readonly rideId: EntityId
  readonly scheduledWorkoutId?: EntityId
  readonly startedAt: number
  readonly savedAt: number
  readonly ftpWatts: number
  readonly maxHeartRateBpm?: number
  readonly holdHeartRate?: boolean
  readonly heldTarget?: HeldTargetSetting
  readonly testEffort?: number
  readonly firstRide?: true
  readonly ergIntro?: ErgIntroState
  readonly heartPredicted?: HeartPrediction
  readonly workout: CheckpointWorkout
  readonly engine: EngineState
  readonly samples: readonly RideSample[]
  readonly rr?: readonly RrInterval[]
  readonly capture?: RideCapture
}

/** What a few seconds add to the checkpoint: its samples go on where the stored ones end. */
export interface CheckpointAddition {
  readonly rideId: EntityId
  readonly savedAt: number
  readonly engine: EngineProgress
  readonly samples: readonly RideSample[]
  readonly rr?: readonly RrInterval[]
  readonly capture?: RideCapture
}

export interface CheckpointWorkout {
  readonly id?: EntityId
  readonly name: string
  readonly steps: readonly WorkoutStep[]
  readonly texts: readonly WorkoutText[]
  readonly test?: RampTestLayout
  readonly heartTest?: HeartTestLayout
}

export interface EngineProgress {
  readonly elapsed: number
  readonly paused: boolean
  readonly intensityPct: number
}

export interface EngineState extends EngineProgress {
  readonly steps: readonly WorkoutStep[]
}

/** Where a ramp test lies within its workout's steps. */
export interface RampTestLayout {
  readonly rampStepsAtStart?: number
  readonly kind: 'ramp'
  readonly warmupSteps: number
  readonly cooldownSteps: number
  readonly stepSeconds: number
  readonly stepPct: number
  readonly startPct: number
}

export interface HeartTestLayout {
  readonly kind: 'heart'
  readonly firstStageIndex: number
  readonly recoveryIndex: number
  readonly maxHeartRateBpm: number
  readonly riderMaxHeartRateBpm: number
  readonly targetsBpm: readonly number[]
  readonly newSeries: boolean
}

/** Which part of the heart-rate zone a held step aims at. */
export interface HeldTargetSetting {
  readonly aim: 'middle' | 'upper'
  readonly halfWidthBpm?: number
}

/** What was learnt of the sensors while riding. */
export interface RideCapture {
  readonly strap: {
    readonly seconds: number
    readonly settledSeconds?: number
    readonly secondsAfterSettled: number
    readonly unsettledAfterSettled: number
    readonly heartRateOnlySeconds: number
  }
  readonly devices: readonly CapturedDevice[]
  readonly trainer?: {
    readonly mode: TrainerMode
    readonly ergSeconds: number
    readonly resistanceSeconds: number
  }
}

export type CapturedDevice = RideDevice & { readonly id: string }

export type ErgIntroPart = 'hold' | 'pause' | 'resume' | 'done'
export type ErgIntroEnding = 'cadence' | 'paused' | 'resumed' | 'timed_out' | 'skipped' | 'moved_on'

/** How far the introduction to a trainer that holds the power has come. */
export interface ErgIntroState {
  readonly part: ErgIntroPart
  readonly partSeconds: number
  readonly ridingSeconds?: number
  readonly cadenceLow?: number
  readonly cadenceHigh?: number
  readonly skipped?: true
  readonly last?: {
    readonly part: Exclude<ErgIntroPart, 'done'>
    readonly ended: ErgIntroEnding
    readonly seconds: number
  }
}
