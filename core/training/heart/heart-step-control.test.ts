import { expect, it } from 'vitest'
import {
  type HeartControlState,
  heartControlStep,
  heartHoldStatus,
  startHeartControl,
} from './heart-step-control.ts'
import { type HeartStep, heartStartWatts, heartStepBounds, heartStepPlan } from './heart-step-setup.ts'
import { heldHeartTarget, isHeldTargetSetting, isHeldTargetStep } from './held-heart-target.ts'

const step = (more: Partial<HeartStep>): HeartStep => ({
  kind: 'heart',
  seconds: 600,
  pct: 65,
  planPct: 70,
  ...more,
})
const setup = { targetBpm: 143, floorWatts: 113, ceilingWatts: 213, startWatts: 176 }

/** Rides on, one reading a second; `undefined` is a second without one. */
function rideOn(state: HeartControlState, readings: readonly (number | undefined)[]): HeartControlState {
  return readings.reduce((current, bpm) => heartControlStep(current, setup, { bpm }), state)
}
const seconds = (count: number, bpm?: number) => Array.from({ length: count }, () => bpm)
const holding = (bpm: number, more: Partial<HeartControlState> = {}) => ({
  ...rideOn(startHeartControl(setup, 1), [bpm]),
  ...more,
})

it('the power band and the first power of a heart-rate step', () => {
  const bands: [Partial<HeartStep>, number, number][] = [
    [{}, 45, 85],
    [{ planPct: 20 }, 40, 40],
    [{ floorPct: 90, ceilingPct: 60 }, 90, 90],
    [{ planPct: 100, floorPct: 30 }, 40, 105],
  ]
  for (const [more, floorPct, ceilingPct] of bands) {
    expect(heartStepBounds(step(more))).toEqual({ floorPct, ceilingPct })
  }
  const plan = { step: step({}), ftpWatts: 250, maxHeartRateBpm: 190 }
  expect(heartStepPlan(plan)).toEqual({ targetBpm: 124, floorWatts: 113, ceilingWatts: 213, startWatts: 175 })
  const after = heartStepPlan({ ...plan, targetBpm: 143, previous: { watts: 160, bpm: 135 } })
  expect([after.targetBpm, after.startWatts]).toEqual([143, 176])
  const start = { planWatts: 150, targetBpm: 190, bpmPerWatt: 0.5, floorWatts: 100, ceilingWatts: 200 }
  expect(heartStartWatts({ ...start, previous: { watts: 160, bpm: 135 } })).toBe(200)
})

it('the power follows the heart rate every 20 seconds, by a few watts', () => {
  const cases: [string, number, Partial<HeartControlState>, number, number][] = [
    ['4 bpm low', 139, {}, 178, 8],
    ['2 bpm low is close enough', 141, {}, 176, 0],
    ['far too low', 120, {}, 181, 30],
    ['a half rounds up', 147, { integral: -2 }, 174, -10],
    ['at the ceiling nothing piles up', 120, { watts: 213 }, 213, 0],
  ]
  for (const [name, bpm, more, watts, integral] of cases) {
    const before = rideOn(holding(bpm, more), seconds(19, bpm))
    expect(before.watts, name).toBe(more.watts ?? 176)
    const after = rideOn(before, [bpm])
    expect([after.watts, after.integral, after.sinceUpdate], name).toEqual([watts, integral, 0])
  }
})

it('a limit that holds for minutes is told, and forgotten when the heart rate gives way', () => {
  const pinned = rideOn(holding(149, { watts: 113 }), seconds(179, 149))
  expect(pinned.phase).toBe('holding')
  const told = rideOn(pinned, [149])
  expect(heartHoldStatus(told, setup)).toEqual({
    phase: 'floor',
    targetBpm: 143,
    watts: 113,
    floorWatts: 113,
    ceilingWatts: 213,
  })
  expect(rideOn(told, seconds(8, 140))).toMatchObject({ phase: 'holding', pinnedFor: 0 })
  expect(rideOn(holding(130, { watts: 213 }), seconds(180, 130)).phase).toBe('ceiling')
})

it('a silent strap leaves the mean power, and control settles again when it returns', () => {
  const settling = startHeartControl(setup, 90)
  expect(rideOn(settling, seconds(29))).toMatchObject({ phase: 'settling', settleLeft: 90, watts: 176 })
  const log = [...Array(90).fill(150), ...Array(90).fill(161)]
  const silent = rideOn(holding(140, { wattsLog: log, watts: 161 }), seconds(30))
  // 29 silent seconds at 161 W have pushed as many of 150 W out of the log
  expect(silent).toMatchObject({ phase: 'noHeartRate', watts: 157, recent: [] })
  expect(silent.wattsLog.length).toBe(180)
  const interrupted = rideOn(silent, [140, 140, 140, 140, undefined, 140])
  expect(interrupted.phase).toBe('noHeartRate')
  const back = rideOn(interrupted, seconds(4, 140))
  expect(back).toMatchObject({ phase: 'settling', settleLeft: 60, watts: 157 })
  expect(rideOn(back, seconds(60, 140)).phase).toBe('holding')
})

it('readings that jump are held back until time or five of them agree', () => {
  const cases: [number[], (number | undefined)[]][] = [
    [
      [150, 151, 150],
      [120, 120, 150],
    ],
    [
      [200, 200, 200, 200, 200],
      [120, 120, 120, 120, 200],
    ],
    [
      [231, 29, 121],
      [120, 120, 121],
    ],
  ]
  for (const [readings, accepted] of cases) {
    let state = holding(120)
    const clean = readings.map((bpm) => {
      state = heartControlStep(state, setup, { bpm })
      return state.lastClean
    })
    expect(clean).toEqual(accepted)
  }
})

it('the held target lies in zone 2, as wide as the rider wants and the zone allows', () => {
  const middle = heldHeartTarget(190)
  expect(middle).toMatchObject({
    targetBpm: 124,
    range: { fromBpm: 114, toBpm: 132 },
    choice: { aim: 'middle' },
  })
  expect(middle?.widths.map((width) => width.halfWidthBpm)).toEqual([undefined, 8, 7, 6, 5, 4, 3, 2])
  expect(heldHeartTarget(190, { aim: 'upper' })).toMatchObject({
    targetBpm: 128,
    range: { fromBpm: 124, toBpm: 132 },
    zone: { fromBpm: 114, toBpm: 132 },
  })
  expect(heldHeartTarget(190, { aim: 'middle', halfWidthBpm: 12 })).toMatchObject({
    range: { fromBpm: 116, toBpm: 132 },
    choice: { aim: 'middle', halfWidthBpm: 8 },
  })
  expect([heldHeartTarget(0), heldHeartTarget(Number.POSITIVE_INFINITY)]).toEqual([undefined, undefined])
  expect([59, 60, 69.9, 70].map((pct) => isHeldTargetStep(step({ pct })))).toEqual([false, true, true, false])
  const settings = [
    { aim: 'upper' },
    { aim: 'middle', halfWidthBpm: 2 },
    { aim: 'middle', halfWidthBpm: 1.5 },
  ]
  expect(
    [...settings, { aim: 'low' }, { aim: 'upper', halfWidthBpm: 1 }, null].map(isHeldTargetSetting),
  ).toEqual([true, true, false, false, false, false])
})
