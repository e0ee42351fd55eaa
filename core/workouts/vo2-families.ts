import { zoneIdOf } from './catalog-zones.ts'
import { type RepeatRung, repeatFamily, vo2Acts } from './family-acts.ts'
import {
  buildIntervals,
  buildRepeats,
  makeBlock,
  oneTo,
  pyramidBlocks,
  withThreeSurges,
} from './family-blocks.ts'
import type { WorkoutBlock, WorkoutFamily } from './workout-family.ts'
import { profileIdOf } from './workout-profiles.ts'

const vo2Work = {
  zoneIds: [zoneIdOf('VO2 max')],
  warmup: 'openers',
  cooldown: 'standard',
  durations: [45, 60, 75, 90, 105, 120],
  fillPct: 60,
} as const

export const vo2Long: WorkoutFamily<readonly [reps: number, minutes: number, pct: number]> = {
  id: 'fam_00VY9xiKkUycXwFhLaXH',
  key: 'vo2-long',
  name: 'Long VO2 intervals',
  summary: 'Long VO2 max intervals: time near the top of the engine.',
  profileId: profileIdOf('Intervals'),
  ...vo2Work,
  bounds: { workPct: [106, 119], workRest: [0.6, 2.5] },
  sources: ['vo2-long', 'interval-review'],
  rungs: [
    [4, 3, 110],
    [5, 3, 110],
    [4, 4, 110],
    [5, 4, 110],
    [4, 5, 112],
    [5, 5, 112],
    [6, 5, 112],
    [5, 6, 113],
    [4, 8, 113],
  ],
  main: ([reps, minutes, pct]) =>
    buildIntervals({
      sets: 1,
      reps,
      on: [{ seconds: minutes * 60, pct }],
      offSeconds: Math.min(minutes, 5) * 60,
    }),
  prescription: ([reps, minutes, pct]) =>
    `${reps} × ${minutes} min at ${pct}% FTP, ${Math.min(minutes, 5)} min recoveries`,
  acts: ([reps, minutes, pct]) => surgingActs(reps, minutes, pct, Math.min(minutes, 5)),
}

export const vo2ThirtyThirty: WorkoutFamily<RepeatRung> = {
  id: 'fam_00VY9xiKkyEwKRDJUsy6',
  key: 'vo2-30-30',
  name: 'VO2 30/30s',
  summary: 'Thirty on, thirty off: VO2 max in small bites that add up.',
  profileId: profileIdOf('On-offs'),
  ...vo2Work,
  bounds: { workPct: [110, 119], workRest: [0.4, 1.2] },
  sources: ['vo2-30-30', 'interval-review'],
  rungs: [
    [2, 6, 112],
    [2, 8, 112],
    [3, 6, 112],
    [3, 8, 115],
    [3, 10, 115],
    [4, 8, 115],
    [3, 12, 117],
    [4, 10, 117],
    [4, 12, 118],
  ],
  ...repeatFamily(30, 30, 300, { on: 40, off: 20, pctDelta: -3 }),
}

export const vo2ThirtyFifteen: WorkoutFamily<RepeatRung> = {
  id: 'fam_00VY9xiKk5ImpYE4MjpI',
  key: 'vo2-30-15',
  name: 'VO2 30/15s',
  summary: 'Short intervals with shorter rests, the format with the best evidence for raising VO2 max.',
  profileId: profileIdOf('On-offs'),
  ...vo2Work,
  bounds: { workPct: [110, 119], workRest: [0.8, 2] },
  sources: ['vo2-30-15', 'short-intervals-30-15'],
  rungs: [
    [2, 10, 112],
    [2, 13, 112],
    [3, 10, 112],
    [3, 13, 115],
    [3, 15, 115],
    [4, 13, 115],
    [4, 15, 117],
    [5, 13, 117],
    [5, 15, 118],
  ],
  ...repeatFamily(30, 15, 180, { on: 30, off: 30, pctDelta: 3 }),
}

export const vo2FortyTwenty: WorkoutFamily<RepeatRung> = {
  id: 'fam_00VY9xiKkzBeLBcWdQcL',
  key: 'vo2-40-20',
  name: 'VO2 40/20s',
  summary: 'Forty on, twenty off: on-offs that do not let the heart rate settle.',
  profileId: profileIdOf('On-offs'),
  ...vo2Work,
  bounds: { workPct: [110, 119], workRest: [0.6, 1.6] },
  sources: ['vo2-40-20', 'interval-review'],
  rungs: [
    [2, 6, 115],
    [2, 8, 115],
    [3, 6, 115],
    [3, 8, 117],
    [3, 10, 117],
    [4, 8, 117],
    [4, 10, 118],
    [5, 8, 119],
    [5, 10, 119],
  ],
  ...repeatFamily(40, 20, 300, { on: 30, off: 15, pctDelta: -3 }),
}

export const vo2FastStart: WorkoutFamily<readonly [reps: number, minutes: number]> = {
  id: 'fam_00VY9xiKkGeS3nzXC7ei',
  key: 'vo2-fast-start',
  name: 'Fast-start VO2',
  summary: 'A hard start drives the oxygen uptake up fast, then the interval holds it there.',
  profileId: profileIdOf('Hard starts'),
  ...vo2Work,
  bounds: { workPct: [106, 131], workRest: [0.7, 1.6] },
  sources: ['vo2-fast-start', 'interval-review'],
  rungs: [
    [4, 3],
    [5, 3],
    [4, 4],
    [5, 4],
    [6, 4],
    [5, 5],
    [6, 5],
    [7, 5],
  ],
  main: ([reps, minutes]) =>
    buildIntervals({
      sets: 1,
      reps,
      on: [
        { seconds: minutes * 10, pct: 130 },
        { seconds: minutes * 50, pct: 108 },
      ],
      offSeconds: Math.min(minutes, 4) * 60,
    }),
  prescription: ([reps, minutes]) =>
    `${reps} × ${minutes} min at 108% FTP, each opening with ${10 * minutes} s at 130%`,
  acts: ([reps, minutes]) => surgingActs(reps, minutes, 110, Math.min(minutes, 4)),
}

type LadderPcts = readonly [number, number, number, number]
const ladderRestSeconds = 120

export const vo2Ladder: WorkoutFamily<readonly [sets: number, pcts: LadderPcts]> = {
  id: 'fam_00VY9xiKkcuxFPPgoLfc',
  key: 'vo2-ladder',
  name: 'VO2 ladder',
  summary: 'Each step shorter and harder than the last.',
  profileId: profileIdOf('Mixed intervals'),
  ...vo2Work,
  bounds: { workPct: [106, 119], workRest: [0.8, 2] },
  sources: ['vo2-ladder', 'interval-review'],
  rungs: [
    [1, [108, 110, 114, 118]],
    [2, [108, 110, 114, 118]],
    [2, [110, 112, 116, 119]],
    [3, [110, 112, 116, 119]],
    [3, [112, 114, 117, 119]],
  ],
  main: ([sets, pcts]) => ladders(sets, pcts, [4, 3, 2, 1]),
  prescription: ([sets, pcts]) => ladderWords(sets, `4-3-2-1 min ladder from ${pcts[0]}% to ${pcts[3]}% FTP`),
  acts: ([sets, pcts]) => {
    const down = pcts.toReversed()
    const range = `from ${down[0]}% down to ${down.at(-1)}% FTP`
    return vo2Acts({
      min: 1,
      max: Math.ceil(sets / 2),
      build: (count) => ladders(count, down, [1, 2, 3, 4]),
      prescription: (count) => ladderWords(count, `1-2-3-4 min ladder ${range}`),
    })
  },
}

const smallPyramid = [1, 2, 3, 2, 1]
const bigPyramid = [1, 2, 3, 4, 3, 2, 1]

export const pyramid: WorkoutFamily<readonly [pyramids: readonly (readonly number[])[], pct: number]> = {
  id: 'fam_00VY9xiKkeWciNdUhF1q',
  key: 'pyramid',
  name: 'Pyramids',
  summary: 'Up and back down a pyramid of VO2 max intervals.',
  profileId: profileIdOf('Steps'),
  ...vo2Work,
  bounds: { workPct: [106, 119], workRest: [0.8, 1.5] },
  sources: ['pyramid', 'interval-review'],
  rungs: [
    [[smallPyramid], 108],
    [[bigPyramid], 108],
    [[smallPyramid, smallPyramid], 110],
    [[smallPyramid, smallPyramid], 112],
    [[bigPyramid, smallPyramid], 112],
    [[bigPyramid, bigPyramid], 112],
  ],
  main: ([pyramids, pct]) => pyramidBlocks(pyramids, pct),
  prescription: ([pyramids, pct]) => pyramidWords(pyramids.length, pyramids, pct),
  acts: ([pyramids, pct]) =>
    vo2Acts({
      min: 1,
      max: Math.ceil(pyramids.length / 2),
      build: (count) =>
        pyramidBlocks(
          oneTo(count).map(() => smallPyramid),
          pct + 3,
        ),
      prescription: (count) => pyramidWords(count, [smallPyramid], pct + 3),
    }),
}

function surgingActs(reps: number, minutes: number, pct: number, restMinutes: number) {
  const surgePct = pct + 12
  return vo2Acts({
    min: 2,
    max: Math.ceil(reps / 2),
    build: (count) =>
      buildRepeats(count, () => withThreeSurges({ seconds: minutes * 60, pct }, surgePct), restMinutes * 60),
    prescription: (count) =>
      `${count} × ${minutes} min around ${pct}% FTP with three 30 s surges at ${surgePct}% in each`,
  })
}

function ladders(sets: number, pcts: readonly number[], minutes: readonly number[]): WorkoutBlock[] {
  return oneTo(sets).flatMap((set) => [
    ...pcts.flatMap((pct, index) => [
      makeBlock('work', minutes[index]! * 60, pct, { set, rep: index + 1 }),
      ...(index < pcts.length - 1 ? [makeBlock('rest', ladderRestSeconds, 50, { set })] : []),
    ]),
    ...(set < sets ? [makeBlock('rest', 300, 50, { set })] : []),
  ])
}

function ladderWords(count: number, ladder: string): string {
  return count === 1 ? `a ${ladder}` : `${count} × ${ladder}`
}

function pyramidWords(count: number, shapes: readonly (readonly number[])[], pct: number): string {
  const words = [...new Set(shapes.map((minutes) => minutes.join('-')))].join(' and ')
  return `${count} ${count > 1 ? 'pyramids' : 'pyramid'} of ${words} min at ${pct}% FTP`
}
