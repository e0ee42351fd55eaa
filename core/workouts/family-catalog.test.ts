/*
 * Checks the workout catalog together with the helpers that build it: zone lookup, interval
 * builders, the families and the plan variants. The tests pin exact results, so a changed number
 * in a family shows up here as a changed string. Two helpers keep the expectations short: shape
 * writes blocks as text, and ridden looks up a family by key and gathers its wording, main set and
 * acts for one rung.
 */
import { describe, expect, it } from 'vitest'
import type { WorkoutStep } from '../contract/records/workout-records.ts'
import { secondsOf } from '../training/rides/seconds-of.ts'
import { workoutMetrics } from '../training/workouts/workout-metrics.ts'
import { catalogZoneOf, zoneIdOf } from './catalog-zones.ts'
import { mergeFamilies } from './derived-families.ts'
import { enduranceSteady, tempo } from './endurance-families.ts'
import { makeAct } from './family-acts.ts'
import { buildIntervals, cyclePattern, makeBlock, withThreeSurges } from './family-blocks.ts'
import { familyByKey, familyCatalog, familyIds, isFamilyId } from './family-catalog.ts'
import { planTemplateVariants } from './plan-templates.ts'
import { rollingEndurance } from './rolling-endurance.ts'
import { seededRandom } from './seeded-random.ts'
import type { WorkoutBlock } from './workout-family.ts'

/**
 * Takes minutes but stores seconds: steady(20, 94) is 1200 s at 94 %.
 */
const steady = (minutes: number, pct: number): WorkoutStep => ({ kind: 'steady', seconds: minutes * 60, pct })
/** Blocks as "seconds@pct". */
const shape = (blocks: readonly { readonly seconds: number; readonly pct: number }[] = []) =>
  blocks.map(({ seconds, pct }) => `${seconds}@${pct}`).join(' ')

/**
 * Rung numbers count from 1 here, so rung 1 is rungs[0]. The seconds stay at 3600 whatever the
 * minutes are, so a test that depends on the time available has to pass its own. The key must
 * exist in the catalog.
 */
function ridden(key: string, rungNumber: number, minutes: number, seconds = 3600) {
  const family = familyByKey(key)!
  const rung = family.rungs[rungNumber - 1]
  const acts = family.acts?.(rung, minutes) ?? []
  return {
    words: family.prescription(rung, minutes),
    blocks: family.main(rung, seconds, minutes),
    // Gives one inner list for each act of the family, holding the wording of each option that act
    // offers for the free time. A family without acts gives an empty outer list.
    actWords: (freeSeconds: number) =>
      acts.map((act) => act(freeSeconds).map((option) => option.prescription)),
  }
}

describe('catalogZoneOf', () => {
  // The two 88 % cases sit on either side of the limit: 20 of 39 minutes is more than half and
  // makes sweet spot, while 20 of 40 is exactly half and stays tempo.
  it.each([
    [
      'threshold when a ramp touches 95 %',
      [steady(5, 60), { kind: 'ramp', seconds: 1200, fromPct: 90, toPct: 95 }],
      'Threshold',
      4,
    ],
    ['sweet spot when nothing does', [steady(5, 60), steady(20, 94)], 'Sweet spot', 4],
    ['sweet spot for most of it at 88 %', [steady(20, 88), steady(19, 80)], 'Sweet spot', 3],
    ['tempo for half of it at 88 %', [steady(20, 88), steady(20, 80)], 'Tempo', 3],
    ['endurance by its power zone', [steady(60, 60)], 'Endurance', 2],
  ] as [string, WorkoutStep[], string, number][])('is %s', (_words, steps, name, zone) => {
    // The dominant zone is computed from the same steps, not written in the table, so each case
    // covers the metrics and the zone choice together.
    const { dominantZone } = workoutMetrics(steps)
    expect(catalogZoneOf({ dominantZone, steps })).toMatchObject({ name, zone })
  })

  it('finds ids by name, the threshold band first', () => {
    // Sweet spot exists in zones 3 and 4, each with its own id, so the second argument matters
    // when the lower one is wanted.
    expect(zoneIdOf('Sweet spot')).toBe('zn_00VXh7GJElhYpjly0sk1')
    expect(zoneIdOf('Sweet spot', 3)).toBe('zn_00VbqbqqiI6MbZ5O6mZl')
    // A name and zone that do not belong together throw, so a mistyped zone cannot pass as a
    // missing id.
    expect(() => zoneIdOf('Tempo', 5)).toThrow('No training zone named "Tempo" in zone 5')
  })
})

describe('the builders', () => {
  it('put rests between efforts and sets, and none at the end', () => {
    const blocks = buildIntervals({
      sets: 2,
      reps: 2,
      on: [{ seconds: 60, pct: 125 }],
      offSeconds: 180,
      setRestSeconds: 360,
    })
    // The 360 s between the sets takes the place of the 180 s rest; it is not added to it.
    expect(shape(blocks)).toBe('60@125 180@50 60@125 360@50 60@125 180@50 60@125')
    // The rest between sets counts as part of the set before it, hence four ones and three twos.
    expect(blocks.map((block) => block.set)).toEqual([1, 1, 1, 1, 2, 2, 2])
  })

  it('cut patterns and surges to length', () => {
    const minute = [
      { seconds: 50, pct: 90 },
      { seconds: 10, pct: 130 },
    ]
    // Two full minutes use 120 of the 130 s, and the last 10 s are a shortened first step.
    expect(shape(cyclePattern(130, minute))).toBe('50@90 10@130 50@90 10@130 10@90')
    // Here only 2 s are left over. They lengthen the last step from 10 to 12 s instead of making a
    // block of their own.
    expect(shape(cyclePattern(122, minute))).toBe('50@90 10@130 50@90 12@130')
    // The 240 s are kept, with the last stretch taking what remains. 90 s at 122 % and 150 s at
    // 103 % average about 110 %, the power of the plain block.
    expect(shape(withThreeSurges({ seconds: 240, pct: 110 }, 122))).toBe(
      '30@122 45@103 30@122 45@103 30@122 60@103',
    )
  })

  it('offer an act only when its bridge fits too', () => {
    const act = makeAct({
      min: 1,
      max: 2,
      build: (count) => [makeBlock('work', count * 60, 90)],
      prescription: (count) => `${count}`,
    })
    // One minute of work is offered at 660 s and two at 720 s, which leaves 600 s beside the work
    // both times.
    expect([599, 660, 720].map((free) => act(free).length)).toEqual([0, 1, 2])
  })

  it('draw the same rolling ride every time', () => {
    const random = seededRandom(1)
    // A change to the generator's arithmetic would alter the rides drawn from it, so its first
    // three numbers are pinned exactly.
    expect([random(), random(), random()]).toEqual([
      0.6270739405881613, 0.002735721180215478, 0.5274470399599522,
    ])
    // No seed is passed, yet the same arguments must give these same blocks, which add up to the
    // 600 s asked for.
    expect(shape(rollingEndurance([55, 70, undefined], 600, 30))).toBe('120@60 120@61 180@65 150@61 30@63')
    const lifted = rollingEndurance([57, 74, [20, 85]], 3600, 60)
    expect(lifted).toHaveLength(34)
    expect(secondsOf(lifted)).toBe(3600)
    const lifts = lifted.filter((block) => block.role === 'work')
    expect(shape(lifts)).toBe('30@85 60@85')
    // The filter keeps the same objects, so indexOf finds the first lift by identity. The length
    // of everything before it is its start, 870 s into the ride.
    expect(secondsOf(lifted.slice(0, lifted.indexOf(lifts[0]!)))).toBe(870)
  })

  it('refuse to merge families that differ', () => {
    // Only the id differs from tempo, so the refusal comes from the two families merged under this
    // head.
    const head = { ...tempo, id: 'fam_1' }
    expect(() => mergeFamilies(head, tempo, enduranceSteady)).toThrow(
      'tempo and endurance-steady differ in warmup',
    )
  })
})

describe('familyCatalog', () => {
  it('holds every family once, with its rungs', () => {
    // Two families sharing an id would make this set smaller than the list of 34 rung counts
    // below, which also fixes the order of the catalog.
    expect(new Set(familyIds).size).toBe(34)
    expect(familyCatalog.map((family) => family.rungs.length).join(' ')).toBe(
      '1 1 1 3 3 8 6 9 9 7 8 9 6 6 7 9 9 9 7 5 9 9 9 8 5 8 6 8 8 8 8 8 8 6',
    )
    // This family is merged into threshold and can no longer be found under its own key.
    expect(familyByKey('threshold-hard-start')).toBeUndefined()
    expect([isFamilyId(familyIds[3]), isFamilyId('fam_00VY9xiKkJkHqnun5UV5'), isFamilyId(undefined)]).toEqual(
      [true, false, false],
    )
    expect(familyByKey('vo2-30-30')).toMatchObject({
      bounds: { workPct: [110, 119], workRest: [0.4, 1.6] },
      sources: ['vo2-30-30', 'interval-review', 'vo2-40-20'],
    })
  })

  it('keeps the work of every rung and length inside the bounds its family declares', () => {
    // Collects each violation instead of stopping at the first, so one failing run lists them all.
    const outside: string[] = []
    for (const family of familyCatalog) {
      for (const rung of family.rungs) {
        for (const minutes of family.durations) {
          // A main set may be undefined when the time is too short for it; such a length is
          // skipped.
          for (const block of family.main(rung, minutes * 60, minutes) ?? []) {
            if (block.role !== 'work') continue
            const [low, high] = family.bounds.workPct
            // Without a declared cadence range, 0 to 300 rpm applies. A block without a cadence
            // takes the lower limit and so passes.
            const [lowCadence, highCadence] = family.bounds.cadence ?? [0, 300]
            const { pct, cadenceRpm = lowCadence } = block
            if (pct < low || pct > high || cadenceRpm < lowCadence || cadenceRpm > highCadence) {
              outside.push(`${family.key} ${minutes} min: ${pct}% at ${cadenceRpm} rpm`)
            }
          }
        }
      }
    }
    expect(outside).toEqual([])
  })

  it.each([
    ['threshold', 1, 45, '3 × 8 min at 95% FTP, 5 min recoveries'],
    ['threshold', 1, 60, '3 × 8 min at 95% FTP, each opening with 30 s at 130%'],
    ['threshold', 9, 60, '2 × 30 min at 99% FTP, 10 min recoveries'],
    ['anaerobic-2min', 3, 45, '6 × 2 min at 120% FTP, 4 min recoveries'],
    ['anaerobic-2min', 3, 60, '6 × 2 min at 123% FTP, 4 min recoveries'],
    ['vo2-ladder', 1, 45, 'a 4-3-2-1 min ladder from 108% to 118% FTP'],
    ['vo2-ladder', 3, 45, '3 × 4-3-2-1 min ladder from 110% to 119% FTP'],
    ['vo2-ladder', 3, 60, '2 pyramids of 1-2-3-2-1 min at 112% FTP'],
    ['vo2-ladder', 4, 45, '2 pyramids of 1-2-3-4-3-2-1 and 1-2-3-2-1 min at 112% FTP'],
    ['over-unders', 1, 45, '3 × 9 min over-unders, 2 min at 95% / 1 min at 105% FTP, 5 min recoveries'],
    ['threshold-steps-short', 4, 45, '3 × 9 min climbing in 3 min steps from 95% to 105% FTP'],
    ['threshold-short', 4, 30, '20 min at 95% FTP'],
    ['mixed', 2, 60, '8 min at 97%, 3 × 3 min at 112%, 6 × 30 s at 130% FTP'],
  ])('words %s at rung %i for %i min', (key, rung, minutes, words) => {
    // The length changes the words as well as the rung does: threshold rung 1 has 5 min recoveries
    // at 45 minutes and hard openings at 60.
    expect(ridden(key, rung, minutes).words).toBe(words)
  })

  it.each<[string, number, number, string]>([
    ['climb-sim', 1, 60, '210@92 30@120 210@92 30@120 120@92 360@50 210@92 30@120 210@92 30@120 120@92'],
    ['vo2-ladder', 1, 45, '240@108 120@50 180@110 120@50 120@114 120@50 60@118'],
    [
      'mixed',
      1,
      60,
      '360@97 300@50 180@112 180@50 180@112 300@50 30@130 30@50 30@130 30@50 30@130 30@50 30@130',
    ],
  ])('builds %s at rung %i', (key, rung, minutes, blocks) => {
    // In the climb, 210 + 30 + 210 + 30 + 120 s make ten minutes, ridden twice around a 360 s
    // rest.
    expect(shape(ridden(key, rung, minutes).blocks)).toBe(blocks)
  })

  it('leaves a long set out of a ride too short for it', () => {
    const lastBlock = (blocks: readonly WorkoutBlock[] | undefined) => blocks?.at(-1)?.seconds
    expect(lastBlock(ridden('endurance-cadence', 1, 60, 3000).blocks)).toBe(1470)
    expect(ridden('endurance-cadence', 1, 60, 1600).blocks).toBeUndefined()
    expect(ridden('durability', 6, 90, 5400).blocks).toBeUndefined()
    // 5520 s is enough where 5400 s was not, and the first block then takes exactly half of the
    // ride.
    expect(ridden('durability', 6, 90, 5520).blocks?.[0]?.seconds).toBe(2760)
  })

  it('offers more work for the time left', () => {
    // The options run from the most work to the least.
    expect(ridden('threshold', 1, 45).actWords(3600)[0]).toEqual([
      '3 × 8 min building from 91 to 95% FTP',
      '2 × 8 min building from 93 to 95% FTP',
      '8 min at 95% FTP',
    ])
    // An empty inner list means that the act exists but has nothing to offer. The last case below
    // differs: that family has no act at all.
    expect(ridden('threshold', 9, 45).actWords(7200)[0]).toEqual([])
    expect(ridden('tempo', 9, 120).actWords(7200)[0]).toEqual(['25 min at 87% FTP at 70 rpm'])
    expect(ridden('attacks', 1, 60).actWords(600)[0]).toEqual([])
    expect(ridden('threshold-short', 1, 45).actWords(7200)).toEqual([])
  })
})

it('names one plan for every template and volume', () => {
  expect(planTemplateVariants).toHaveLength(29)
  expect(new Set(planTemplateVariants.map((variant) => variant.key)).size).toBe(29)
  // Index 3 follows the three volumes of the first template, so it is the lowest volume of the
  // masters one.
  expect(planTemplateVariants[3]).toMatchObject({
    key: 'base:base:low:masters',
    name: 'Masters base, Low',
    masters: true,
    cycle: 3,
  })
  expect(planTemplateVariants.at(-1)).toMatchObject({
    key: 'specialty:sharp:mid',
    name: 'Keep it sharp, Mid',
  })
})
