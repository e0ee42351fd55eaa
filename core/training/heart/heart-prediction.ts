import type { Instant } from '../../base/days.ts'
import type { EntityId } from '../../base/ids.ts'
import { meanOfPresent } from '../../base/statistics.ts'
import type { HeartModel } from '../../contract/records/estimate-records.ts'
import type { HeartPrediction } from '../../contract/records/ride-records.ts'
import type { WorkoutStep } from '../../contract/records/workout-records.ts'
import { perSecondTargetWatts, stepSeconds, stepStarts } from '../workouts/workout-targets.ts'
import { expectedHeartRate } from './heart-expectation.ts'
import { heartFitSeconds, smoothPower } from './heart-response.ts'

const horizonsSeconds = [60, 180, 300, 600]
const minStepSeconds = 60
const maxHorizons = 100

/** The heart rate that a workout should take; nothing when it has no second to judge a ride by. */
export function predictHeartRate(
  steps: readonly WorkoutStep[],
  ftpWatts: number,
  model: HeartModel,
  modelFitId: EntityId,
  predictedAt: Instant,
): HeartPrediction | undefined {
  const targets = perSecondTargetWatts(steps, ftpWatts)
  if (!targets.some((watts) => watts !== undefined && watts > 0)) return undefined
  const smoothed = smoothPower(targets, model.tauSeconds)
  const expected = smoothed.map((watts, second) =>
    watts === undefined ? undefined : expectedHeartRate(model, watts, second, model.maxHrBpm),
  )
  // the seconds by which a ride is judged, so that the two means compare
  const counted = heartFitSeconds(smoothed, expected, smoothed, ftpWatts)
  const meanBpm = meanOfPresent(
    expected.filter((_, second) => counted[second]),
    (bpm) => bpm,
  )
  if (meanBpm === undefined) return undefined

  const { starts } = stepStarts(steps)
  const stepMeans: { index: number; meanBpm: number }[] = []
  const horizons: { atSecond: number; horizonSeconds: number; bpm: number }[] = []
  steps.forEach((step, index) => {
    const atSecond = starts[index]!
    const seconds = stepSeconds(step)
    const stepMean = meanOfPresent(expected.slice(atSecond, atSecond + seconds), (bpm) => bpm)
    if (stepMean !== undefined) stepMeans.push({ index, meanBpm: stepMean })
    if (seconds < minStepSeconds) return
    for (const horizonSeconds of horizonsSeconds) {
      const bpm = expected[atSecond + horizonSeconds]
      if (bpm !== undefined && horizons.length < maxHorizons) horizons.push({ atSecond, horizonSeconds, bpm })
    }
  })
  return { modelFitId, predictedAt, ftpWatts, meanBpm, bandBpm: model.bandBpm, steps: stepMeans, horizons }
}
