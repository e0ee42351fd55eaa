import { zoneIdOf } from './catalog-zones.ts'
import { extraSteadyAct, extraTempoAct, kickFinishAct, moreRepsAct } from './family-acts.ts'
import {
  buildIntervals,
  buildingPct,
  countTimesMinutes,
  cyclePattern,
  type OnStep,
  oneTo,
  withFinish,
  withThreeSurges,
} from './family-blocks.ts'
import type { FamilyAct, WorkoutBlock, WorkoutFamily } from './workout-family.ts'
import { profileIdOf } from './workout-profiles.ts'

const thresholdWork = {
  zoneIds: [zoneIdOf('Threshold')],
  warmup: 'standard',
  cooldown: 'standard',
  durations: [45, 60, 75, 90, 105, 120],
  fillPct: 60,
} as const
const shortFamilyOverrides = { warmup: 'short', cooldown: 'easy', durations: [30, 45] } as const

/** The acts that every threshold family offers after its own. */
const usualActs = (pct: number): readonly FamilyAct[] => [kickFinishAct(), extraTempoAct, extraSteadyAct(pct)]

type RestedReps = readonly [reps: number, minutes: number, pct: number, restMinutes: number]

export const threshold: WorkoutFamily<RestedReps> = {
  id: 'fam_00VY9xiKkwSHw1KEE7ey',
  key: 'threshold',
  name: 'Threshold',
  summary: 'Steady efforts at threshold, the power you can hold for most of an hour.',
  profileId: profileIdOf('Sustained power'),
  ...thresholdWork,
  bounds: { workPct: [95, 100], workRest: [1.5, 7] },
  sources: ['threshold', 'threshold-sessions', 'power-levels'],
  rungs: [
    [3, 8, 95, 5],
    [3, 10, 95, 5],
    [2, 15, 97, 8],
    [3, 12, 97, 6],
    [2, 20, 97, 8],
    [3, 15, 98, 8],
    [2, 25, 98, 10],
    [3, 20, 98, 8],
    [2, 30, 99, 10],
  ],
  main: ([reps, minutes, pct, rest]) => restedReps(reps, rest, [{ seconds: minutes * 60, pct }]),
  prescription: ([reps, minutes, pct, rest]) =>
    `${reps} × ${minutes} min at ${pct}% FTP, ${rest} min recoveries`,
  acts: ([reps, minutes, pct, rest]) => [
    moreRepsAct(
      reps,
      minutes,
      reps * minutes,
      rest,
      (rep, count) => [{ seconds: minutes * 60, pct: buildingPct(pct, rep, count) }],
      (count) =>
        count === 1
          ? `${minutes} min at ${pct}% FTP`
          : `${count} × ${minutes} min building from ${buildingPct(pct, 1, count)} to ${pct}% FTP`,
    ),
    ...usualActs(pct),
  ],
}

type HardStart = readonly [
  reps: number,
  minutes: number,
  pct: number,
  openSeconds: number,
  openPct: number,
  restMinutes: number,
]

export const thresholdHardStart: WorkoutFamily<HardStart> = {
  id: 'fam_00VY9xiKkJkHqnun5UV5',
  key: 'threshold-hard-start',
  name: 'Hard-start threshold',
  summary: 'Threshold after a hard start, like settling in after the attack that made the selection.',
  profileId: profileIdOf('Hard starts'),
  ...thresholdWork,
  bounds: { workPct: [95, 131], workRest: [1.5, 7] },
  sources: ['threshold-hard-start', 'threshold-sessions'],
  rungs: [
    [3, 8, 95, 30, 130, 5],
    [3, 10, 95, 30, 130, 5],
    [2, 15, 97, 30, 130, 8],
    [3, 12, 97, 30, 130, 6],
    [2, 20, 97, 60, 125, 8],
    [3, 15, 97, 60, 125, 8],
    [3, 20, 98, 60, 125, 8],
    [2, 30, 100, 60, 125, 10],
  ],
  main: ([reps, minutes, pct, openSeconds, openPct, rest]) =>
    restedReps(reps, rest, [
      { seconds: openSeconds, pct: openPct },
      { seconds: minutes * 60 - openSeconds, pct },
    ]),
  prescription: ([reps, minutes, pct, openSeconds, openPct]) =>
    `${reps} × ${minutes} min at ${pct}% FTP, each opening with ${openSeconds} s at ${openPct}%`,
  acts: ([reps, minutes, pct, , , rest]) => [
    moreRepsAct(
      reps,
      minutes,
      reps * minutes,
      rest,
      () => withFinish({ seconds: minutes * 60, pct }, 120),
      (count) => `${countTimesMinutes(count, minutes)} at ${pct}% FTP, each finishing with 30 s at 120%`,
    ),
    ...usualActs(pct),
  ],
}

const stairs = {
  wide: [90, 95, 100, 105],
  high: [92, 97, 102, 107],
  short: [95, 100, 105],
} as const

type Staircase = readonly [
  reps: number,
  stepMinutes: number,
  staircase: readonly number[],
  restMinutes: number,
]

export const thresholdSteps: WorkoutFamily<Staircase> = {
  id: 'fam_00VY9xiKkohAvQq0frsm',
  key: 'threshold-steps',
  name: 'Threshold steps',
  summary: 'A staircase through threshold, ending just past it.',
  profileId: profileIdOf('Steps'),
  ...thresholdWork,
  bounds: { workPct: [90, 108], workRest: [1.5, 7] },
  sources: ['threshold-steps', 'threshold-sessions'],
  rungs: [
    [2, 3, stairs.wide, 5],
    [2, 4, stairs.wide, 6],
    [3, 3, stairs.wide, 5],
    [3, 4, stairs.wide, 6],
    [3, 4, stairs.high, 6],
    [3, 5, stairs.high, 8],
    [4, 4, stairs.high, 6],
  ],
  main: ([reps, stepMinutes, staircase, rest]) => restedReps(reps, rest, climb(staircase, stepMinutes)),
  prescription: staircasePrescription,
  acts: ([reps, stepMinutes, staircase, rest]) => {
    const down = staircase.toReversed()
    const minutes = staircase.length * stepMinutes
    return [
      moreRepsAct(
        reps,
        minutes,
        reps * minutes,
        rest,
        () => climb(down, stepMinutes),
        (count) =>
          `${countTimesMinutes(count, minutes)} stepping down from ${down[0]}% to ${down.at(-1)}% FTP`,
      ),
      ...usualActs(95),
    ]
  },
}

export const thresholdSurges: WorkoutFamily<RestedReps> = {
  id: 'fam_00VY9xiKkdoo5q7Gnz2q',
  key: 'threshold-surges',
  name: 'Threshold with surges',
  summary: 'Threshold with surges, for racing that never holds one pace.',
  profileId: profileIdOf('With bursts'),
  ...thresholdWork,
  bounds: { workPct: [94, 141], workRest: [1.5, 7] },
  sources: ['threshold-surges', 'threshold-sessions'],
  rungs: [
    [3, 8, 95, 5],
    [3, 10, 95, 5],
    [3, 12, 95, 6],
    [2, 20, 95, 8],
    [3, 15, 97, 8],
    [3, 20, 97, 8],
    [2, 30, 98, 10],
  ],
  main: ([reps, minutes, pct, rest]) =>
    restedReps(
      reps,
      rest,
      cyclePattern(minutes * 60, [
        { seconds: 105, pct },
        { seconds: 15, pct: 140 },
      ]),
    ),
  prescription: surgesPrescription,
  acts: ([reps, minutes, pct, rest]) => [
    moreRepsAct(
      reps,
      minutes,
      reps * minutes,
      rest,
      () => withThreeSurges({ seconds: minutes * 60, pct }, 115),
      (count) =>
        `${countTimesMinutes(count, minutes)} around ${pct}% FTP with three 30 s surges at 115% in each`,
    ),
    ...usualActs(pct),
  ],
}

type OverUnder = readonly [
  reps: number,
  cycles: number,
  underPct: number,
  overPct: number,
  restMinutes: number,
]

export const overUnders: WorkoutFamily<OverUnder> = {
  id: 'fam_00VY9xiKkAIDZe2MczMK',
  key: 'over-unders',
  name: 'Over-unders',
  summary: 'Threshold with surges above it, so a change of pace stops costing so much.',
  profileId: profileIdOf('Over-unders'),
  ...thresholdWork,
  bounds: { workPct: [94, 113], workRest: [1.5, 7] },
  sources: ['over-unders', 'threshold-sessions'],
  rungs: [
    [3, 3, 95, 105, 5],
    [3, 4, 95, 105, 5],
    [3, 4, 95, 110, 5],
    [3, 5, 95, 110, 6],
    [3, 5, 96, 112, 6],
    [4, 4, 96, 112, 6],
    [3, 6, 96, 112, 6],
    [4, 5, 97, 112, 6],
  ],
  main: ([reps, cycles, underPct, overPct, rest]) =>
    restedReps(reps, rest, underThenOver(cycles, 120, underPct, overPct)),
  prescription: ([reps, cycles, underPct, overPct, rest]) =>
    `${reps} × ${3 * cycles} min over-unders, 2 min at ${underPct}% / 1 min at ${overPct}% FTP, ${rest} min recoveries`,
  acts: ([reps, cycles, underPct, overPct, rest]) => [
    moreRepsAct(
      reps,
      4 * cycles,
      reps * cycles * 3,
      rest,
      () => underThenOver(cycles, 180, underPct, overPct),
      (count) =>
        `${countTimesMinutes(count, 4 * cycles)} over-unders, 3 min at ${underPct}% / 1 min at ${overPct}% FTP`,
    ),
    ...usualActs(underPct),
  ],
}

export const climbSim: WorkoutFamily<RestedReps> = {
  id: 'fam_00VY9xiKkzMQDP6aVb2l',
  key: 'climb-sim',
  name: 'Climbing simulation',
  summary: 'A long climb with steeper ramps in it, at a climbing cadence.',
  profileId: profileIdOf('Sustained power'),
  ...thresholdWork,
  bounds: { workPct: [90, 121], workRest: [1.5, 7], cadence: [65, 75] },
  sources: ['climb-sim', 'threshold-sessions'],
  rungs: [
    [2, 10, 92, 6],
    [3, 10, 92, 6],
    [2, 16, 92, 8],
    [3, 12, 92, 6],
    [2, 20, 95, 8],
    [3, 16, 95, 8],
    [2, 28, 95, 10],
    [3, 20, 95, 8],
  ],
  main: ([reps, minutes, pct, rest]) =>
    restedReps(
      reps,
      rest,
      cyclePattern(minutes * 60, [
        { seconds: 210, pct, cadenceRpm: 70 },
        { seconds: 30, pct: 120, cadenceRpm: 70 },
      ]),
    ),
  prescription: ([reps, minutes, pct]) =>
    `${reps} × ${minutes} min at ${pct}% FTP and 70 rpm, with a 30 s steep pitch at 120% every 4 min`,
  acts: ([reps, minutes, pct, rest]) => [
    moreRepsAct(
      reps,
      minutes,
      reps * minutes,
      rest,
      () =>
        cyclePattern(minutes * 60, [
          { seconds: 150, pct: pct - 2, cadenceRpm: 60 },
          { seconds: 30, pct: 115, cadenceRpm: 60 },
        ]),
      (count) =>
        `${countTimesMinutes(count, minutes)} at ${pct - 2}% FTP and 60 rpm, with a 30 s pitch at 115% every 3 min`,
      70,
    ),
    ...usualActs(pct),
  ],
}

export const thresholdShort: WorkoutFamily<RestedReps> = {
  id: 'fam_00VZfgUVVL4ZoQ0OdY5q',
  key: 'threshold-short',
  name: 'Short threshold',
  summary: 'Threshold in half an hour or forty-five minutes, for the days that have no more.',
  profileId: profileIdOf('Sustained power'),
  ...thresholdWork,
  ...shortFamilyOverrides,
  bounds: { workPct: [95, 100], workRest: [1.5, 7] },
  sources: ['threshold-short', 'threshold-sessions', 'power-levels'],
  rungs: [
    [2, 6, 95, 3],
    [3, 5, 95, 2],
    [2, 8, 95, 4],
    [1, 20, 95, 0],
    [2, 10, 96, 5],
    [3, 8, 96, 4],
    [2, 12, 97, 5],
    [3, 9, 97, 4],
    [2, 15, 98, 5],
  ],
  main: threshold.main,
  prescription: (rung, minutes) =>
    rung[0] === 1 ? `${rung[1]} min at ${rung[2]}% FTP` : threshold.prescription(rung, minutes),
}

export const overUndersShort: WorkoutFamily<OverUnder> = {
  ...shortened(overUnders),
  id: 'fam_00VZkgmlsDFm5CjhKC3Q',
  key: 'over-unders-short',
  name: 'Short over-unders',
  summary: 'Over-unders in half an hour or forty-five minutes.',
  sources: ['over-unders-short', 'threshold-sessions'],
  rungs: [
    [2, 2, 94, 105, 4],
    [1, 5, 95, 105, 0],
    [1, 6, 95, 105, 0],
    [1, 6, 95, 108, 0],
    [2, 4, 95, 108, 4],
    [3, 3, 95, 108, 4],
    [3, 3, 96, 110, 3],
    [2, 5, 96, 110, 5],
    [1, 11, 96, 110, 0],
  ],
  prescription: (rung, minutes) => {
    const [reps, cycles, underPct, overPct] = rung
    return reps === 1
      ? `${3 * cycles} min over-unders without a break, 2 min at ${underPct}% / 1 min at ${overPct}% FTP`
      : overUnders.prescription(rung, minutes)
  },
}

export const thresholdHardStartShort: WorkoutFamily<HardStart> = {
  ...shortened(thresholdHardStart),
  id: 'fam_00VZkgmltSGEya1JSR6x',
  key: 'threshold-hard-start-short',
  name: 'Short hard-start threshold',
  summary: 'Threshold after a hard start, in half an hour or forty-five minutes.',
  progression: 'work',
  sources: ['threshold-hard-start-short', 'threshold-sessions'],
  rungs: [
    [3, 4, 95, 30, 130, 2],
    [2, 7, 95, 30, 130, 3],
    [3, 5, 95, 30, 130, 2],
    [2, 8, 96, 30, 130, 4],
    [4, 5, 96, 30, 130, 3],
    [3, 7, 96, 30, 130, 3],
    [3, 8, 97, 60, 125, 4],
    [2, 13, 97, 60, 125, 5],
    [3, 9, 97, 60, 125, 4],
  ],
}

export const thresholdSurgesShort: WorkoutFamily<RestedReps> = {
  ...shortened(thresholdSurges),
  id: 'fam_00VZkgmltsXUN1PpJz2S',
  key: 'threshold-surges-short',
  name: 'Short threshold with surges',
  summary: 'Threshold with surges, in half an hour or forty-five minutes.',
  sources: ['threshold-surges-short', 'threshold-sessions'],
  rungs: [
    [2, 6, 94, 4],
    [2, 8, 94, 4],
    [1, 18, 94, 0],
    [3, 8, 95, 4],
    [2, 12, 96, 5],
    [2, 14, 96, 5],
    [1, 30, 96, 0],
  ],
}

export const thresholdStepsShort: WorkoutFamily<Staircase> = {
  ...shortened(thresholdSteps),
  id: 'fam_00VZkgmltd4v6UgYXK6L',
  key: 'threshold-steps-short',
  name: 'Short threshold steps',
  summary: 'A staircase through threshold, in half an hour or forty-five minutes.',
  sources: ['threshold-steps-short', 'threshold-sessions'],
  rungs: [
    [2, 2, stairs.wide, 3],
    [2, 2, stairs.high, 4],
    [2, 3, stairs.high, 5],
    [3, 3, stairs.short, 3],
    [2, 5, stairs.short, 5],
  ],
}

function shortened<Rung>({ acts: _noTimeLeft, ...family }: WorkoutFamily<Rung>): WorkoutFamily<Rung> {
  return { ...family, ...shortFamilyOverrides }
}

function restedReps(reps: number, restMinutes: number, on: readonly OnStep[]): WorkoutBlock[] {
  return buildIntervals({ sets: 1, reps, on, offSeconds: restMinutes * 60 })
}

function climb(staircase: readonly number[], stepMinutes: number): OnStep[] {
  return staircase.map((pct) => ({ seconds: stepMinutes * 60, pct }))
}

function staircasePrescription([reps, stepMinutes, staircase]: Staircase): string {
  return `${countTimesMinutes(reps, staircase.length * stepMinutes)} climbing in ${stepMinutes} min steps from ${staircase[0]}% to ${staircase.at(-1)}% FTP`
}

function surgesPrescription([reps, minutes, pct]: RestedReps): string {
  return `${countTimesMinutes(reps, minutes)} at ${pct}% FTP with a 15 s surge at 140% every 2 min`
}

function underThenOver(cycles: number, underSeconds: number, underPct: number, overPct: number): OnStep[] {
  return oneTo(cycles).flatMap(() => [
    { seconds: underSeconds, pct: underPct },
    { seconds: 60, pct: overPct },
  ])
}
