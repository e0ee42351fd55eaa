/*
 * Decodes what a trainer says it can do: two 32-bit words of feature flags, and the ranges of
 * power and resistance it accepts. flagsOf gives each name the bit of its index, so the two name
 * lists are part of the wire format. The raw words are returned as well, as the lists name only
 * bits 0 to 16.
 */
import type { SteppedRange } from '#core/devices/records.ts'
import { ByteReader } from './byte-reader.ts'

/** Each name stands for the bit of its place. */
const FtmsFeatureNames = [
  'averageSpeed',
  'cadence',
  'totalDistance',
  'inclination',
  'elevationGain',
  'pace',
  'stepCount',
  'resistanceLevel',
  'strideCount',
  'expendedEnergy',
  'heartRate',
  'metabolicEquivalent',
  'elapsedTime',
  'remainingTime',
  'powerMeasurement',
  'forceOnBeltAndPowerOutput',
  'userDataRetention',
] as const

/**
 * Inserting or removing a name moves the meaning of all names behind it. Power has index 3, so it
 * is read from bit 0x8.
 */
const FtmsTargetNames = [
  'speed',
  'inclination',
  'resistance',
  'power',
  'heartRate',
  'expendedEnergy',
  'steps',
  'strides',
  'distance',
  'trainingTime',
  'timeInTwoHeartRateZones',
  'timeInThreeHeartRateZones',
  'timeInFiveHeartRateZones',
  'indoorBikeSimulation',
  'wheelCircumference',
  'spinDown',
  'cadence',
] as const

type Flags<Names extends readonly string[]> = Readonly<Record<Names[number], boolean>>

export interface FitnessMachineFeature {
  readonly featureBits: number
  readonly targetBits: number
  readonly features: Flags<typeof FtmsFeatureNames>
  readonly targets: Flags<typeof FtmsTargetNames>
}

export function parseFitnessMachineFeature(bytes: Uint8Array): FitnessMachineFeature {
  const reader = new ByteReader(bytes, 'Fitness Machine Feature')
  const featureBits = reader.uint32()
  const targetBits = reader.uint32()
  return {
    featureBits,
    targetBits,
    features: flagsOf(FtmsFeatureNames, featureBits),
    targets: flagsOf(FtmsTargetNames, targetBits),
  }
}

export function parseSupportedPowerRange(bytes: Uint8Array): SteppedRange {
  const reader = new ByteReader(bytes, 'Supported Power Range')
  // Whole watts; the limits are signed, the step is not.
  return { min: reader.int16(), max: reader.int16(), step: reader.uint16() }
}

export function parseSupportedResistanceRange(bytes: Uint8Array): SteppedRange {
  const reader = new ByteReader(bytes, 'Supported Resistance Level Range')
  // Sent in tenths: raw values 0, 1000 and 10 give levels 0 to 100 in steps of 1.
  return { min: reader.int16() / 10, max: reader.int16() / 10, step: reader.uint16() / 10 }
}

function flagsOf<const Names extends readonly string[]>(names: Names, bits: number): Flags<Names> {
  // Shift counts wrap at 32, so a list can have at most 32 names. The cast restores the key names
  // that Object.fromEntries loses.
  return Object.fromEntries(names.map((name, bit) => [name, (bits & (1 << bit)) !== 0])) as Flags<Names>
}
