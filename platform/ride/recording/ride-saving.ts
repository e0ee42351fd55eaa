import { dayMs, type Instant, instantOf } from '#core/base/days.ts'
import { orLog } from '#core/base/or-log.ts'
import type { RideCheckpoint } from '#core/contract/records/checkpoint-records.ts'
import type { RideWithSamples } from '#core/contract/records/ride-records.ts'
import { appSettings } from '#core/contract/settings/app-settings.ts'
import { defaultRiderNumbers } from '#core/contract/settings/rider-numbers.ts'
import { curveDurations } from '#core/training/rides/power-curve.ts'
import type { RideServices } from '../ride-services.ts'
import type { TrainerGuide } from '../trainer/trainer-guide.ts'
import { rideRecord } from './ride-record.ts'

const spikeReferenceDays = 90
const fiveSeconds = curveDurations.indexOf(5)

export async function recordToSave(
  { rides, baseline, log }: Pick<RideServices, 'rides' | 'baseline' | 'log'>,
  ride: RideCheckpoint,
  savedAt: Instant,
): Promise<RideWithSamples> {
  const earlier = {
    from: instantOf(ride.startedAt - spikeReferenceDays * dayMs),
    to: instantOf(ride.startedAt),
  }
  const best = await orLog(
    rides.bestCurve(earlier),
    '[ride] could not read the best power of earlier rides',
    log,
  )
  const rider = baseline.baseline.get()
  return rideRecord(ride, {
    savedAt,
    bestFiveSeconds: best?.power[fiveSeconds] ?? undefined,
    isFtpKnown: rider && !rider.ftpIsGuess && ride.ftpWatts !== defaultRiderNumbers.ftpWatts,
  })
}

/** What follows once a ride is stored. Its failures cost nothing: the next start finds the ride and clears up. */
export async function clearUpAfterRide(
  { rides, storage, log }: Pick<RideServices, 'rides' | 'storage' | 'log'>,
  lags: ReturnType<TrainerGuide['lags']>,
): Promise<void> {
  try {
    await rides.clearCheckpoint()
    if (!lags) return
    const known = await storage.getSetting(appSettings.ergLags)
    await storage.setSetting(appSettings.ergLags, { ...known, [lags.id]: lags.log })
  } catch (error) {
    log('[ride] could not clear up after the ride', error)
  }
}
