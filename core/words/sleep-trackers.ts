import type { NightTracker } from '../schedule/tracker-readings.ts'

export interface SleepTracker {
  readonly name: string
  /** What measures the rider's sleep: `your ring`. */
  readonly yours: string
  readonly possessive: string
}

/** The sleep trackers that Ormelo reads. */
export const sleepTrackers: Readonly<Record<NightTracker, SleepTracker>> = {
  eight_sleep: { name: 'Eight Sleep', yours: 'your Pod', possessive: 'Eight Sleep’s' },
  oura: { name: 'Oura', yours: 'your ring', possessive: 'Oura’s' },
  sleep_number: { name: 'Sleep Number', yours: 'your bed', possessive: 'Sleep Number’s' },
}
