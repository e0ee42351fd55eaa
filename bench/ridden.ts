import { instantOf } from '#core/base/days.ts'
import { newId } from '#core/base/ids.ts'
import type { RideCheckpoint } from '#core/contract/records/checkpoint-records.ts'
import type { RideSample, RideWithSamples } from '#core/contract/records/ride-records.ts'
import type { WorkoutStep } from '#core/contract/records/workout-records.ts'
import { rideRecord } from '#platform/ride/recording/ride-record.ts'

const ftpWatts = 250
const stepSeconds = 300

interface Ridden {
  readonly seconds: number
  readonly startedAt: number
  /** The power of every second interval. */
  readonly hardPct?: number
  /** Longer than what was ridden for a ride that is not over. */
  readonly plannedSeconds?: number
}

/** What a ride of intervals leaves behind: a heart that follows the legs, and readings that are never quite even. */
export function riddenCheckpoint(ridden: Ridden): RideCheckpoint {
  const { seconds, startedAt, hardPct = 95, plannedSeconds = seconds } = ridden
  const steps = Array.from({ length: Math.ceil(plannedSeconds / stepSeconds) }, (_, index): WorkoutStep => {
    return { kind: 'steady', seconds: stepSeconds, pct: index % 2 === 0 ? 60 : hardPct }
  })
  const samples: RideSample[] = []
  let heart = 95
  for (let t = 0; t < seconds; t += 1) {
    const stepIndex = Math.floor(t / stepSeconds)
    const targetWatts = Math.round((ftpWatts * (stepIndex % 2 === 0 ? 60 : hardPct)) / 100)
    const powerWatts = targetWatts + Math.round(6 * Math.sin(t) + 4 * Math.sin(t / 7))
    heart += (80 + powerWatts * 0.35 + t / 900 - heart) / 45
    samples.push({
      t,
      timestamp: startedAt + t * 1000,
      powerWatts,
      heartRateBpm: Math.round(heart),
      cadenceRpm: 88 + Math.round(3 * Math.sin(t / 11)),
      speedKph: 33.4,
      targetWatts,
      stepIndex,
    })
  }
  return {
    rideId: newId('ride', startedAt),
    startedAt,
    savedAt: startedAt + seconds * 1000,
    ftpWatts,
    workout: { name: 'Intervals', steps, texts: [] },
    engine: { steps, elapsed: seconds, paused: true, intensityPct: 100 },
    samples,
  }
}

export function riddenRide(ridden: Ridden): RideWithSamples {
  const checkpoint = riddenCheckpoint(ridden)
  return rideRecord(checkpoint, { savedAt: instantOf(checkpoint.savedAt) })
}
