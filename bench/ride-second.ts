import type { WorkoutStep } from '#core/contract/workout-records.ts'
import { createRideBench } from '#platform/ride/ride-fixture.ts'
import type { Figure } from './figure.ts'
import { median, timeOf } from './timing.ts'

const early = 600
const late = 36_000
/** Long enough to hold every write of the ride's checkpoint that falls due. */
const secondsAtOnce = 30

/** A ride on a clock of its own, which goes from second to second without a wait. */
export async function rideSecondFigure(): Promise<Figure> {
  const bench = createRideBench()
  const steps = Array.from({ length: 150 }, (_, index): WorkoutStep => {
    return { kind: 'steady', seconds: 300, pct: 60 + (index % 2) * 30 }
  })
  const ride = await bench.start({ workout: { name: 'Ten hours', steps, texts: [] } })
  bench.legs = { cadenceRpm: 90, heartRateBpm: 140 }
  ride.resume()
  const secondAfter = async (elapsed: number) => {
    await bench.clock.advance((elapsed - ride.samples.length) * 1000)
    const times: number[] = []
    while (times.length < 25) times.push(await timeOf(() => bench.clock.advance(secondsAtOnce * 1000)))
    return { ms: median(times) / secondsAtOnce }
  }
  const floor = await secondAfter(early)
  const value = await secondAfter(late)
  ride.leave()
  return { what: 'One second of a ride after 10 hours; after 10 minutes', value, floor, aim: { times: 1.1 } }
}
