import { expect, it } from 'vitest'
import { createFakeClock } from '#core/testing/fake-clock.ts'
import { SensorBus } from './sensor-bus.ts'

function setUp() {
  const clock = createFakeClock()
  const bus = new SensorBus({ clock })
  bus.setHolders({ powerSource: 'meter', cadenceSource: 'meter', hrSource: 'strap', speedSource: 'trainer' })
  bus.start()
  return { clock, bus }
}

it('a frame says what the holders said last, as long as it is fresh', async () => {
  const { clock, bus } = setUp()
  bus.ingest('meter', { type: 'cadence', source: 'cps', rpm: 88 })
  await clock.advance(1500)
  for (const watts of [5000, Number.NaN, -20, 300])
    bus.ingest('meter', { type: 'power', source: 'cps', watts })
  bus.ingest('trainer', { type: 'power', source: 'ftms', watts: 100 })
  for (const kph of [31, 655.35]) bus.ingest('trainer', { type: 'speed', source: 'ftms', kph })
  for (const rpm of [60, 32_767.5]) bus.ingest('meter', { type: 'cadence', source: 'ftms', rpm })
  await clock.advance(500)
  expect(bus.frame.get()).toEqual({
    timestamp: clock.now(),
    sources: { power: 'meter', cadence: 'meter', speed: 'trainer' },
    powerWatts: 300,
    power3sWatts: 150,
    cadenceRpm: 88,
    speedKph: 31,
  })
  await clock.advance(3000)
  expect(bus.frame.get()).toMatchObject({ powerWatts: 300, cadenceRpm: 60 })
  await clock.advance(1000)
  expect(bus.frame.get()).toEqual({ timestamp: clock.now(), sources: {} })
  bus.stop()
  expect([bus.frame.get(), clock.pending()]).toEqual([undefined, 0])
})

it('beats are told once, and a strap without contact has no heart rate, whatever it sends', async () => {
  const { clock, bus } = setUp()
  const rrIntervalsMs = Array.from({ length: 70 }, (_, index) => 500 + index)
  bus.ingest('strap', { type: 'heartRate', source: 'hrs', bpm: 140, contact: true, rrIntervalsMs })
  bus.ingest('other', { type: 'heartRate', source: 'hrs', bpm: 99, rrIntervalsMs: [600] })
  await clock.advance(1000)
  expect(bus.frame.get()).toMatchObject({
    sources: { heartRate: 'strap' },
    heartRateBpm: 140,
    strapVerdict: 'settling',
    rrIntervalsMs: rrIntervalsMs.slice(6),
  })
  bus.setHolders({ hrSource: 'other' })
  await clock.advance(1000)
  expect(bus.frame.get()).not.toHaveProperty('rrIntervalsMs')
  for (const reading of [{ bpm: 99, contact: false }, { bpm: 0 }, { bpm: 255 }]) {
    bus.ingest('other', { type: 'heartRate', source: 'hrs', ...reading })
    await clock.advance(1000)
    expect(bus.frame.get()).toEqual({ timestamp: clock.now(), sources: {}, strapVerdict: 'settling' })
  }
})
