import type { Ride, RideSample } from '#core/contract/records/ride-records.ts'
import { powerShape } from '#core/training/rides/power-shape.ts'
import { sampleWorkoutSeconds } from '#core/training/workouts/workout-seconds.ts'
import { stepSeconds } from '#core/training/workouts/workout-targets.ts'
import type { RiddenPower } from '../../../parts/profile/ridden-power.ts'

type ShapedRide = Pick<Ride, 'ftpWatts' | 'metrics' | 'shape' | 'shapeSeconds' | 'steps'>

const finestSeconds = 5

/** The ridden power as it was kept with the ride; nothing for a ride without power or FTP. */
export function rideShapeFigure(ride: ShapedRide): RiddenPower | undefined {
  const { shape = [], ftpWatts } = ride
  if (!(ftpWatts > 0) || shape.every((watts) => watts === null)) return undefined
  return {
    watts: shape.map((watts) => watts ?? undefined),
    ftp: ftpWatts,
    secondsPerReading: spanOf(ride) / shape.length,
  }
}

/** Finer than the kept one, from every second of the ride. */
export function rideShapeFromSamples(
  ride: ShapedRide,
  samples: readonly RideSample[],
): RiddenPower | undefined {
  const { steps = [], ftpWatts } = ride
  if (!(ftpWatts > 0) || samples.length === 0) return undefined
  const followsSteps = steps.length > 0 && samples.some(({ stepIndex }) => stepIndex !== undefined)
  const positions = followsSteps ? sampleWorkoutSeconds(samples, steps) : samples.map(({ t }) => t)
  const { shape, seconds } = powerShape(samples, positions, Math.ceil(spanOf(ride) / finestSeconds))
  if (shape.every((watts) => watts === null)) return undefined
  const covered = followsSteps ? seconds : ride.metrics.durationSeconds
  return {
    watts: shape.map((watts) => watts ?? undefined),
    ftp: ftpWatts,
    secondsPerReading: Math.max(1, covered) / shape.length,
    smoothSeconds: 0,
  }
}

/** Whether a step is too short to be seen in the kept shape. */
export function needsFinerShape(ride: ShapedRide): boolean {
  const secondsPerReading = rideShapeFigure(ride)?.secondsPerReading
  if (secondsPerReading === undefined) return false
  return (ride.steps ?? []).some((step) => {
    const seconds = stepSeconds(step)
    return seconds > 0 && seconds < 2 * secondsPerReading
  })
}

function spanOf({ shapeSeconds, metrics }: ShapedRide): number {
  return Math.max(1, shapeSeconds ?? metrics.durationSeconds)
}
