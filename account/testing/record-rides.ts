import { writeSync } from 'node:fs'
import { newId } from '#core/base/ids.ts'
import { testRide, testSamples } from '#core/testing/test-ride.ts'
import { openAccountDatabase } from '../database/open-database.ts'
import { createRideStore } from '../rides/ride-store.ts'

// Rides one ride after another as fast as it can, and says after each write what must be there from now on.

const [path = ''] = process.argv.slice(2)
const rides = createRideStore({ db: openAccountDatabase(path) })
const engine = {
  steps: [{ kind: 'free', seconds: 3600 }],
  elapsed: 0,
  paused: false,
  intensityPct: 100,
} as const
const secondsAtOnce = 5
const rideSeconds = 300

for (;;) {
  const rideId = newId('ride')
  const at = Date.now()
  const workout = { name: 'Free', steps: engine.steps, texts: [] }
  await rides.saveCheckpoint({
    rideId,
    startedAt: at,
    savedAt: at,
    ftpWatts: 250,
    workout,
    engine,
    samples: testSamples(secondsAtOnce),
  })
  for (let second = secondsAtOnce; second < rideSeconds; second += secondsAtOnce) {
    say(rideId, second)
    const samples = testSamples(secondsAtOnce, second)
    await rides.appendCheckpoint({ rideId, savedAt: at + second * 1000, engine, samples })
  }
  await rides.save(testRide({ id: rideId, samples: testSamples(rideSeconds) }))
  say(rideId, rideSeconds)
  await rides.clearCheckpoint()
}

function say(rideId: string, seconds: number): void {
  writeSync(1, `${rideId} ${seconds}\n`)
}
