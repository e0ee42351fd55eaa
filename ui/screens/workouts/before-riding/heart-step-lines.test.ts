import { expect, it } from 'vitest'
import { heartStepTargets } from '#core/training/heart/heart-step-targets.ts'
import { heartStepLines } from './heart-step-lines.ts'
import { maxHeartRateOfAge } from './max-heart-rate-of-age.ts'

it('names the steps around those that hold the heart rate', () => {
  const held = { kind: 'heart', seconds: 360, pct: 60, planPct: 50 } as const
  const easy = { kind: 'steady', seconds: 60, pct: 40 } as const
  const steps = [{ kind: 'ramp', seconds: 90, fromPct: 40, toPct: 50 }, held, easy, easy] as const
  const words = (maxHeartRateBpm: number | undefined, isTest: boolean) =>
    heartStepLines(steps, {
      ftpWatts: 200,
      targets: heartStepTargets(held, 200, maxHeartRateBpm),
      maxHeartRateBpm,
      isTest,
    }).map((line) => `${line.length}: ${line.words}`)

  expect(words(190, true)).toEqual([
    '1:30: Warm-up, 80 to 100 W',
    '6 min: Holds 114 bpm, 60% of your max.',
    '1 min: Easy minute, 80 W',
    '1 min: Cool-down, 80 W',
  ])
  expect(words(undefined, true)[1]).toBe('6 min: Holds 60% of your max heart rate.')
  expect(words(190, false).slice(1, 3)).toEqual([
    '6 min: Holds your heart rate between 114 and 132 bpm.',
    '1 min: Cool-down, 80 W',
  ])
})

it('tells of a heart rate beyond zone 2 what is held, and names the steps between', () => {
  const steps = [
    { kind: 'heart', seconds: 600, pct: 65, planPct: 60 },
    { kind: 'steady', seconds: 60, pct: 110 },
    { kind: 'heart', seconds: 600, pct: 80, planPct: 80 },
  ] as const
  const facts = { ftpWatts: 200, maxHeartRateBpm: 190, isTest: false }
  const lines = heartStepLines(steps, { ...facts, targets: heartStepTargets(steps[0], 200, 190) })
  expect(lines.map(({ words }) => words)).toEqual([
    'Holds your heart rate between 114 and 132 bpm.',
    'In between, 220 W',
    'Holds 152 bpm, 80% of your max.',
  ])
})

it('estimates a maximum heart rate only from an age', () => {
  const ages = ['35', ' 10 ', '100', '9', '101', '35.5', 'abc', '']
  expect(ages.map(maxHeartRateOfAge)).toEqual([184, 201, 138, ...Array(5).fill(undefined)])
})
