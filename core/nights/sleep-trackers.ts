import type { NightMeasure, NightTracker } from './tracker-readings.ts'

/** What a tracker may tell of a night, besides how long the rider slept. */
export type NightFact =
  | 'stages'
  | 'hrv'
  | 'restingHeartRate'
  | 'breathing'
  | 'timing'
  | 'latency'
  | 'tossAndTurns'
  | 'snoring'
  | 'sleepDebt'
  | 'temperature'

interface SleepTracker {
  readonly name: string
  /** The thing that measures. */
  readonly device: string
  /** What measures the rider's sleep: `your ring`. */
  readonly yours: string
  readonly possessive: string
  readonly sends: readonly NightFact[]
}

/** The sleep trackers that Ormelo reads. */
export const sleepTrackers: Readonly<Record<NightTracker, SleepTracker>> = {
  eight_sleep: {
    name: 'Eight Sleep',
    device: 'Pod',
    yours: 'your Pod',
    possessive: 'Eight Sleep’s',
    sends: [
      'stages',
      'hrv',
      'restingHeartRate',
      'breathing',
      'timing',
      'latency',
      'tossAndTurns',
      'snoring',
      'sleepDebt',
      'temperature',
    ],
  },
  oura: {
    name: 'Oura',
    device: 'ring',
    yours: 'your ring',
    possessive: 'Oura’s',
    sends: ['stages', 'hrv', 'restingHeartRate', 'breathing', 'timing', 'latency'],
  },
  sleep_number: {
    name: 'Sleep Number',
    device: 'bed',
    yours: 'your bed',
    possessive: 'Sleep Number’s',
    sends: ['restingHeartRate', 'breathing', 'timing', 'latency'],
  },
}

const factOf: Readonly<Record<NightMeasure, NightFact | undefined>> = {
  hrv: 'hrv',
  heartRate: 'restingHeartRate',
  breathing: 'breathing',
  asleep: undefined,
}

/** Without a fact, what every tracker tells. */
export function trackerSends(tracker: NightTracker, fact: NightFact | undefined): boolean {
  return fact === undefined || sleepTrackers[tracker].sends.includes(fact)
}

export function trackerMeasures(tracker: NightTracker, measure: NightMeasure): boolean {
  return trackerSends(tracker, factOf[measure])
}

export function isSleepTracker(provider: string): provider is NightTracker {
  return provider in sleepTrackers
}
