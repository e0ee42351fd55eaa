/*
 * Runs the ride host against a test bench whose clock moves only when a test advances it, so
 * minutes of riding pass at once. The tests start rides, let them crash, fail to save or end, and
 * then check the host's state, what the bench stored and where the rider was led. Steps that
 * finish in the background need the clock to advance before their result is checked, which is why
 * an end is followed by another second.
 */
import { expect, it } from 'vitest'
import { observable } from '#core/base/observable-value.ts'
import type { OnboardingState } from '#core/contract/athlete-records.ts'
import { rideLimits } from '#core/contract/limits.ts'
import { createRideBench } from '#platform/ride/ride-fixture.ts'
import type { OnboardingRule } from '#platform/rider/onboarding-store.ts'
import { createRideHost } from './ride-host.ts'

const endurance = {
  name: 'Endurance',
  steps: [{ kind: 'steady', seconds: 600, pct: 60 }],
  texts: [],
} as const
const tempo = { name: 'Tempo', steps: [{ kind: 'steady', seconds: 600, pct: 80 }], texts: [] } as const

/**
 * One bench can serve several hosts: each call of open makes a new host over the same stored data
 * and the same led and recorded lists. That is how a second host can find what a crash of the
 * first left behind.
 */
function openHost(look: 'stage' | 'classic' = 'stage') {
  const bench = createRideBench()
  const led: string[] = []
  const recorded: unknown[] = []
  let onboarding: OnboardingState = {}
  const services = () => {
    const riding = bench.services()
    return {
      ...riding,
      rides: { ...riding.rides, loadCheckpoint: async () => bench.stored.checkpoint },
      activity: { record: (entry: unknown) => recorded.push(entry), setView: () => undefined },
      firstRunLook: { decide: async () => look },
      onboarding: {
        async update(rule: OnboardingRule) {
          // The rule gets the current state and a fixed time, and its result replaces the state.
          // The variable is reassigned, so openHost hands out a function that reads it; a plain
          // value would stay the empty state of the beginning.
          onboarding = rule(onboarding, '2026-10-07T10:00:00.000Z')
        },
      },
    }
  }
  const open = (given = services()) =>
    createRideHost({
      services: given,
      clock: given.clock,
      createSounds: () => ({
        stepTone: () => undefined,
        cadenceAlert: () => undefined,
        close: () => undefined,
      }),
      places: { showRide: (id) => led.push(id), goOnWithFirstRun: () => led.push('first run') },
      log: () => undefined,
    })
  return { bench, services, open, led, recorded, onboarding: () => onboarding }
}

/** The ride that shows; a host without one fails the test. */
function rideOf(host: ReturnType<typeof createRideHost>) {
  // Reads the state afresh on each call, because the host can move to another ride in between, as
  // it does from Endurance to Tempo after leaving.
  const state = host.state.get()
  if (state.at !== 'ride') throw new Error(`There is no ride but ${state.at}`)
  return state.ride
}

it('asks about the ride that a crash left, saves it as it stands and then starts the new one', async () => {
  const { bench, open, led } = openHost()
  const crashed = open()
  await crashed.start({ workout: endurance })
  bench.legs = { cadenceRpm: 90 }
  await bench.clock.advance(60_000)
  bench.crash()

  const host = open()
  // Tempo is asked for but has to wait: the checkpoint of Endurance comes first.
  await host.start({ workout: tempo })
  expect(host.state.get()).toMatchObject({ at: 'leftRide', checkpoint: { workout: { name: 'Endurance' } } })
  await host.saveLeftRide()
  await bench.clock.advance(1000)
  expect(rideOf(host).snapshot.get().phase).toBe('saved')
  expect(bench.stored.saved).toMatchObject([{ workoutName: 'Endurance', endedEarly: true }])

  // Leaving the saved ride is what lets the waiting Tempo begin.
  await host.leave()
  expect(rideOf(host).facts.workoutName).toBe('Tempo')
  // nobody has pedalled yet, so there is nothing to keep and nowhere to lead
  rideOf(host).end()
  await bench.clock.advance(1000)
  expect(host.state.get()).toEqual({ at: 'screens' })
  // Still empty after both rides: neither the saved leftover nor the ride without pedalling leads
  // to a ride's page.
  expect(led).toEqual([])
  expect(bench.isRideActive).toBe(false)
})

it('keeps a ride that could not be saved, and offers it again', async () => {
  const { bench, open, led } = openHost()
  const host = open()
  await host.start({ workout: endurance })
  bench.legs = { cadenceRpm: 90 }
  await bench.clock.advance(30_000)
  // Set before the ride ends, so that the save at its end is the one that fails.
  bench.stored.refusesSaves = true
  rideOf(host).end()
  await bench.clock.advance(1000)
  expect(rideOf(host).snapshot.get()).toMatchObject({ phase: 'saveFailed', saveFailure: 'The disk is full.' })
  await host.leave()
  expect(led).toEqual([])

  bench.stored.refusesSaves = false
  // The same host looks again and finds the ride that was kept. It is resumed and ended a second
  // time, and the single entry in saved shows that the failed attempt left no duplicate.
  await host.open()
  await host.resumeLeftRide()
  rideOf(host).end()
  await bench.clock.advance(1000)
  await host.leave()
  expect(led).toEqual([bench.stored.saved[0]?.id])
  expect(bench.stored.saved).toHaveLength(1)
})

it.each([
  { look: 'classic', leadsTo: 'first run', keepsFirst: false },
  { look: 'stage', leadsTo: 'the ride', keepsFirst: true },
] as const)(
  'leads from the first ride of the $look look to $leadsTo',
  async ({ look, leadsTo, keepsFirst }) => {
    const { bench, open, led, recorded, onboarding } = openHost(look)
    const host = open()
    await host.start({ workout: endurance, firstRide: true })
    bench.legs = { cadenceRpm: 90 }
    // 125 of the 600 seconds: enough for the 2 whole minutes in the record, and short of the end,
    // hence endedEarly.
    await bench.clock.advance(125_000)
    rideOf(host).end()
    await bench.clock.advance(1000)
    await host.leave()
    const id = bench.stored.saved[0]?.id
    expect(led).toEqual([leadsTo === 'the ride' ? id : leadsTo])
    // Only the stage look remembers the first ride and records its end; the classic look leaves
    // both empty.
    expect(onboarding()).toEqual(keepsFirst ? { firstRideId: id } : {})
    expect(recorded).toEqual(
      keepsFirst
        ? [
            {
              kind: 'action',
              name: 'ride.first-end',
              area: 'first-run',
              data: { minutes: 2, endedEarly: true, look },
            },
          ]
        : [],
    )
  },
)

it('starts no ride without anything that measures power, and tells why a workout can’t be ridden', async () => {
  const { open, services } = openHost()
  // Only the list of paired devices is replaced, so the missing power source is the sole reason
  // for the refusal.
  const bare = open({ ...services(), devices: { ...services().devices, paired: observable([]) } })
  await bare.start({ workout: endurance })
  expect(bare.state.get()).toEqual({ at: 'noTrainer' })

  const host = open()
  // One step above the limit, each valid by itself, so only their number can be at fault.
  const steps = Array.from({ length: rideLimits.steps + 1 }, () => endurance.steps[0])
  await host.start({ workout: { ...endurance, steps } })
  expect(host.state.get()).toMatchObject({
    at: 'failed',
    message: expect.stringContaining('This workout is too big to record: '),
  })
})
