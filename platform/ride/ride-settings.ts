import { isWithin } from '#core/base/unknown-values.ts'
import type { HeldTargetSetting } from '#core/contract/records/checkpoint-records.ts'
import { deviceSettingKeys } from '#core/devices/device-settings.ts'
import { defaultHeldTarget, isHeldTargetSetting } from '#core/training/heart/held-heart-target.ts'
import type { SettingsAccess } from '../services-record.ts'
import { ergLagKey } from './trainer/erg-lag.ts'

export interface CadenceAlertSetting {
  readonly enabled: boolean
  readonly floorRpm: number
  readonly audio: boolean
  readonly volumePercent: number
}

export interface StepTonesSetting {
  readonly enabled: boolean
  readonly volumePercent: number
}

/** What the rider chose about riding, each value checked and the default in place of anything odd. */
export interface RideSettings {
  readonly autoPause: boolean
  /** Rides begin with the introduction to ERG. */
  readonly ergMinutes: boolean
  /** Seconds; null leaves it to what the trainer has shown. */
  readonly ergLead: number | null
  readonly ergLags: unknown
  readonly heldTarget: HeldTargetSetting
  readonly cadenceAlert: CadenceAlertSetting
  readonly stepTones: StepTonesSetting
  readonly experiencedRider?: boolean
}

export const cadenceFloorLimits = { min: 40, max: 120 } as const
export const ergLeadLimits = { min: 0, max: 3, step: 0.5 } as const

/** Where each choice is kept. */
export const rideSettingKeys = {
  autoPause: 'ride.autoPause',
  ergMinutes: 'ride.ergMinutes',
  ergLead: 'ride.ergLead',
  heldTarget: 'ride.heldTarget',
  cadenceAlert: 'ride.cadenceAlert',
  cadenceFloor: 'ride.cadenceFloor',
  cadenceAudio: 'ride.cadenceAudio',
  cadenceAudioVolume: 'ride.cadenceAudioVolume',
  stepTones: 'ride.stepTones',
  stepTonesVolume: 'ride.stepTonesVolume',
} as const

export async function readRideSettings(storage: Pick<SettingsAccess, 'getSetting'>): Promise<RideSettings> {
  const [autoPause, ergMinutes, ergLead, ergLags, heldTarget, experienced, cadenceAlert, stepTones] =
    await Promise.all([
      storage.getSetting(rideSettingKeys.autoPause),
      storage.getSetting(rideSettingKeys.ergMinutes),
      storage.getSetting(rideSettingKeys.ergLead),
      storage.getSetting(ergLagKey),
      storage.getSetting(rideSettingKeys.heldTarget),
      storage.getSetting(deviceSettingKeys.experiencedRider),
      readCadenceAlert(storage),
      readStepTones(storage),
    ])
  return {
    autoPause: autoPause !== false,
    ergMinutes: ergMinutes === true,
    ergLead: isErgLead(ergLead) ? ergLead : null,
    ergLags,
    heldTarget: isHeldTargetSetting(heldTarget) ? heldTarget : defaultHeldTarget,
    cadenceAlert,
    stepTones,
    ...(typeof experienced === 'boolean' ? { experiencedRider: experienced } : {}),
  }
}

export async function readCadenceAlert(
  storage: Pick<SettingsAccess, 'getSetting'>,
): Promise<CadenceAlertSetting> {
  const [enabled, floorRpm, audio, volume] = await Promise.all([
    storage.getSetting(rideSettingKeys.cadenceAlert),
    storage.getSetting(rideSettingKeys.cadenceFloor),
    storage.getSetting(rideSettingKeys.cadenceAudio),
    storage.getSetting(rideSettingKeys.cadenceAudioVolume),
  ])
  return {
    enabled: enabled === true,
    floorRpm: wholeWithin(floorRpm, cadenceFloorLimits, 85),
    audio: audio !== false,
    volumePercent: wholeWithin(volume, percent, 20),
  }
}

export async function readStepTones(storage: Pick<SettingsAccess, 'getSetting'>): Promise<StepTonesSetting> {
  const [enabled, volume] = await Promise.all([
    storage.getSetting(rideSettingKeys.stepTones),
    storage.getSetting(rideSettingKeys.stepTonesVolume),
  ])
  return { enabled: enabled !== false, volumePercent: wholeWithin(volume, percent, 60) }
}

function isErgLead(value: unknown): value is number {
  return isWithin(value, ergLeadLimits) && Number.isInteger(value / ergLeadLimits.step)
}

const percent = { min: 0, max: 100 } as const

function wholeWithin(value: unknown, limits: { min: number; max: number }, fallback: number): number {
  return isWithin(value, limits) && Number.isInteger(value) ? value : fallback
}
