import type { WorkoutStep } from '#core/contract/records/workout-records.ts'
import { createRideBench } from '#platform/testing/ride-bench.ts'
import type { Figure } from './figure.ts'
import { median, timeOf } from './timing.ts'

const measurements = 25
/** Long enough to hold every write of the ride's checkpoint that falls due. */
const secondsAtOnce = 30

export async function rideSecondFigure(): Promise<Figure> {
  const warmUp = await startLongRide()
  await warmUp.secondAfter(3600)
  warmUp.leave()

  const ride = await startLongRide()
  const floor = await ride.secondAfter(600)
  const value = await ride.secondAfter(36_000)
  ride.leave()
  return { what: 'A second of a ride after 10 hours; after 10 minutes', value, floor, aim: { times: 1.1 } }
}

/** A ride on a clock of its own, which goes from second to second without a wait. */
async function startLongRide() {
  const bench = createRideBench()
  const steps = Array.from({ length: 150 }, (_, index): WorkoutStep => {
    return { kind: 'steady', seconds: 300, pct: 60 + (index % 2) * 30 }
  })
  const ride = await bench.start({ workout: { name: 'Ten hours', steps, texts: [] } })
  bench.legs = { cadenceRpm: 90, heartRateBpm: 140 }
  ride.resume()
  return {
    leave: ride.leave,
    async secondAfter(seconds: number) {
      await bench.clock.advance((seconds - ride.samples.length) * 1000)
      const times: number[] = []
      while (times.length < measurements) {
        times.push(await timeOf(() => bench.clock.advance(secondsAtOnce * 1000)))
      }
      return { ms: median(times) / secondsAtOnce }
    },
  }
}
