import { type NightFact, type NightField, neededFact } from './night-fields.ts'
import type { NightTracker } from './tracker-readings.ts'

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

export function trackerSends(tracker: NightTracker, fact: NightFact): boolean {
  return sleepTrackers[tracker].sends.includes(fact)
}

export function trackerTells(tracker: NightTracker, field: NightField): boolean {
  const fact = neededFact(field)
  return fact === undefined || trackerSends(tracker, fact)
}

export function isSleepTracker(provider: string): provider is NightTracker {
  return provider in sleepTrackers
}
