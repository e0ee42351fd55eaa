import { describe, expect, it } from 'vitest'
import { createLagMeter, suggestErgLead } from './erg-lag.ts'
import { waitForNextPower } from './look-ahead.ts'

describe('the next step’s power', () => {
  const lead = { up: 1.5, down: 1 }
  it.each([
    { secondsLeft: 3, watts: 100, nextWatts: 200, waitMs: undefined },
    { secondsLeft: 2, watts: 100, nextWatts: 200, waitMs: 500 },
    { secondsLeft: 1, watts: 100, nextWatts: 200, waitMs: 0 },
    { secondsLeft: 2, watts: 200, nextWatts: 100, waitMs: undefined },
    { secondsLeft: 1, watts: 200, nextWatts: 100, waitMs: 0 },
    { secondsLeft: 2, watts: undefined, nextWatts: 100, waitMs: 500 },
  ])('with $secondsLeft s left from $watts to $nextWatts W', ({ waitMs, ...change }) => {
    expect(waitForNextPower(change, lead)).toBe(waitMs)
  })

  it('waits for its second when the rider wants no lead', () => {
    expect(waitForNextPower({ secondsLeft: 1, watts: 1, nextWatts: 2 }, { up: 0, down: 0 })).toBeUndefined()
  })
})

describe('the lag of a trainer', () => {
  const frame = (at: number, powerWatts?: number) => ({ at, powerWatts })

  it('is the time until the power has covered half of a jump', () => {
    const meter = createLagMeter({ up: [], down: [] })
    meter.frame(frame(0, 100))
    meter.jumped({ at: 500, fromWatts: 100, toWatts: 200 })
    meter.frame(frame(1000, 110))
    meter.frame(frame(2000, 190))
    meter.jumped({ at: 2500, fromWatts: 200, toWatts: 100 })
    meter.frame(frame(3000, 100))
    expect(meter.log()).toEqual({ up: [1000], down: [0] })
  })

  it('is not taken from small, disturbed, unheard or endless jumps', () => {
    const meter = createLagMeter({ up: [], down: [] })
    meter.frame(frame(0, 100))
    meter.jumped({ at: 0, fromWatts: 100, toWatts: 119 })
    meter.frame(frame(1000, 119))
    meter.jumped({ at: 1000, fromWatts: 119, toWatts: 200 })
    meter.disturbed()
    meter.frame(frame(2000, 200))
    meter.jumped({ at: 2000, fromWatts: 200, toWatts: 100 })
    meter.frame(frame(3000))
    meter.frame(frame(4000, 100))
    meter.jumped({ at: 4000, fromWatts: 100, toWatts: 200 })
    meter.frame(frame(12_100, 200))
    expect(meter.log()).toEqual({ up: [], down: [] })
  })

  it('suggests a lead from the third on, in half seconds up to three', () => {
    expect(suggestErgLead({ up: [1200, 1700, 900], down: [7000, 7000, 7000] })).toEqual({ up: 1, down: 3 })
    expect(suggestErgLead({ up: [3000, 3000], down: [] })).toEqual({ up: 1, down: 1 })
  })
})
