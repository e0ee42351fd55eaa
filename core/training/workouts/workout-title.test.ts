import { expect, it } from 'vitest'
import type { WorkoutStep } from '../../contract/records/workout-records.ts'
import { effortPieces, stepPieces } from '../rides/effort-pieces.ts'
import { effortLength, workoutTitle } from './workout-title.ts'

const min = (minutes: number, pct: number): WorkoutStep => ({ kind: 'steady', seconds: minutes * 60, pct })
const times = (count: number, ...steps: WorkoutStep[]) => Array.from({ length: count }, () => steps).flat()
const free: WorkoutStep = { kind: 'free', seconds: 600 }

it('a title names the hard part of a workout and how it is cut', () => {
  const cases: [WorkoutStep[], string | undefined][] = [
    [[min(45, 65)], '45 min endurance'],
    [[min(30, 50)], '30 min recovery'],
    [[], undefined],
    [[free], undefined],
    [[min(10, 55), min(40, 90), min(10, 55)], '60 min sweet spot'],
    [[min(10, 55), min(40, 95), min(10, 55)], '60 min threshold'],
    [[min(10, 55), min(20, 95), min(10, 55)], '20 min threshold'],
    [[min(10, 55), ...times(5, min(3, 115), min(3, 50))], '5 × 3 min VO2 max'],
    // a hard start is part of its effort
    [[min(10, 55), ...times(4, min(0.5, 130), min(3.5, 108), min(4, 50))], '4 × 4 min VO2 max'],
    [
      [min(10, 55), ...times(4, min(2, 115), min(2, 50)), min(6, 50), ...times(4, min(2, 115), min(2, 50))],
      '2 sets of 4 × 2 min VO2 max',
    ],
    [
      [
        min(2, 115),
        min(10, 50),
        ...times(4, min(2, 115), min(2, 50)),
        min(8, 50),
        ...times(4, min(2, 115), min(2, 50)),
      ],
      '2 sets of 4 × 2 min VO2 max',
    ],
    [[3, 4, 5, 6].flatMap((minutes) => [min(minutes, 100), min(4, 50)]), 'Threshold efforts, 3 to 6 min'],
    // alike in words, though a few seconds apart
    [[2.75, 3, 3.25].flatMap((minutes) => [min(minutes, 100), min(4, 50)]), 'Threshold efforts, 3 min'],
    [[0.5, 1, 2].flatMap((minutes) => [min(minutes, 115), min(4, 50)]), '2 min VO2 max'],
    // the lead-in of short efforts doesn't stretch the range
    [
      [
        ...times(2, min(0.5, 100), min(1, 50)),
        ...[4, 5, 6].flatMap((minutes) => [min(minutes, 100), min(4, 50)]),
      ],
      'Threshold efforts, 4 to 6 min',
    ],
    [[min(10, 55), ...times(2, ...times(3, min(2, 95), min(2, 105)), min(5, 50))], '2 × 12 min over-unders'],
  ]
  for (const [steps, full] of cases) expect(workoutTitle({ steps })?.full).toBe(full)
  expect(workoutTitle({ steps: [min(45, 65)] })?.beside).toBe('Endurance')
  expect(workoutTitle({ steps: [min(45, 65)], test: 'ramp' })).toBeUndefined()
  expect([150, 90, 127, 3, 1, 60, 122.4].map(effortLength)).toEqual([
    '2½ min',
    '90 s',
    '2 min',
    '5 s',
    '5 s',
    '1 min',
    '2 min',
  ])
})

it('hard steps are cut into efforts as a rider counts them', () => {
  const secondsOf = (steps: WorkoutStep[]) =>
    effortPieces(stepPieces(steps)).map((effort) => effort.seconds / 60)
  const cases: [string, WorkoutStep[], number[]][] = [
    [
      'steps up to the effort and down from it',
      [min(1, 80), min(2, 90), min(5, 110), min(3, 100)],
      [1, 2, 5, 3],
    ],
    ['small steps belong together', [min(1, 100), min(2, 105), min(5, 105)], [8]],
    [
      'openers, known by the next block',
      [min(1, 105), min(1, 110), min(5, 105), min(3, 50), min(5, 105)],
      [1, 1, 5, 5],
    ],
    ['a free step rests', [min(5, 105), free, min(5, 105)], [5, 5]],
  ]
  for (const [name, steps, minutes] of cases) expect(secondsOf(steps), name).toEqual(minutes)
  const overUnder = effortPieces(stepPieces([...times(3, min(2, 95), min(2, 105)), free]))
  expect(overUnder).toEqual([expect.objectContaining({ overUnder: true, sweetSpot: false, restAfter: 600 })])
})
