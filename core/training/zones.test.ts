import { expect, it } from 'vitest'
import { heartRateZones, powerZoneWatts, zoneOf, zoneOfPct } from './zones.ts'

it('a lower bound belongs to its zone, and unusable numbers to none', () => {
  const cases: [number, number, number | undefined][] = [
    [110, 200, 2],
    [109, 200, 1],
    [300, 200, 7],
    [0, 200, 1],
    [200, 0, undefined],
    [200, Number.NaN, undefined],
    [-1, 200, undefined],
    [Number.POSITIVE_INFINITY, 200, undefined],
  ]
  for (const [watts, ftp, zone] of cases) expect(zoneOf(watts, ftp)?.zone, `${watts} W at ${ftp}`).toBe(zone)
  expect([-5, Number.NaN, 104.99, 105, 500].map(zoneOfPct)).toEqual([1, 1, 4, 5, 7])
})

it('zones in watts and beats join without a gap and leave the last one open', () => {
  expect(powerZoneWatts(250).map((zone) => [zone.fromWatts, zone.toWatts])).toEqual([
    [0, 137],
    [138, 187],
    [188, 224],
    [225, 262],
    [263, 299],
    [300, 374],
    [375, undefined],
  ])
  expect(powerZoneWatts(233).map((zone) => zone.fromWatts)).toEqual([0, 129, 175, 210, 245, 280, 350])
  expect(powerZoneWatts(250)[6]).toEqual({ zone: 7, name: 'Neuromuscular', fromWatts: 375, fromPct: 150 })
  expect(heartRateZones(190).map((zone) => [zone.fromBpm, zone.toBpm])).toEqual([
    [0, 113],
    [114, 132],
    [133, 151],
    [152, 170],
    [171, undefined],
  ])
  expect([heartRateZones(0), powerZoneWatts(Number.POSITIVE_INFINITY)]).toEqual([[], []])
})
