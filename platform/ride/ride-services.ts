import type { EntityId } from '#core/base/ids.ts'
import type { ReadableValue } from '#core/base/observable-value.ts'
import type { Clock } from '#core/base/scheduler.ts'
import type { ButtonMap } from '#core/contract/settings/app-settings.ts'
import type { DevicesClient } from '../devices/devices-client.ts'
import type { ServicesRecord } from '../services-record.ts'
import type { RideSounds } from './cues/ride-sounds.ts'
import type { GearSettings } from './trainer/trainer-guide.ts'

/** All that a ride needs of the page: a services record where riding is possible, a clock and sounds. */
export interface RideServices extends Pick<ServicesRecord, 'storage' | 'heart' | 'lifecycle'> {
  readonly clock: Clock
  readonly sounds: RideSounds
  readonly devices: Pick<
    DevicesClient,
    | 'frame'
    | 'trainer'
    | 'paired'
    | 'isPairedKnown'
    | 'control'
    | 'calibration'
    | 'setRideActive'
    | 'onButton'
  >
  readonly keepAwake: NonNullable<ServicesRecord['keepAwake']>
  readonly rides: Pick<
    ServicesRecord['rides'],
    | 'started'
    | 'save'
    | 'saveCheckpoint'
    | 'appendCheckpoint'
    | 'clearCheckpoint'
    | 'bestCurve'
    | 'latestTrainerMode'
    | 'heartTests'
  >
  readonly athlete: { latest(): Promise<{ readonly ftpWatts: number }> }
  readonly baseline: {
    readonly baseline: ReadableValue<
      { readonly maxHr?: { readonly value: number }; readonly ftpIsGuess?: true } | undefined
    >
    refresh(): Promise<unknown>
  }
  readonly controls: { readonly settings: ReadableValue<GearSettings & { readonly buttonMap: ButtonMap }> }
  /** The share of its power at which the plan wants a scheduled workout ridden. */
  readonly bends?: { scaleFor(scheduledWorkoutId: EntityId): number | Promise<number> }
  readonly log: (message: string, error: unknown) => void
}
