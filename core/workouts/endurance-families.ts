import { secondsOf } from '../training/rides/seconds-of.ts'
import { zoneIdOf } from './catalog-zones.ts'
import { cappedRepsAct, extraSteadyAct, extraTempoAct, kickFinishAct, makeAct } from './family-acts.ts'
import {
  buildIntervals,
  cyclePattern,
  type LongReps,
  longRepsMain,
  makeBlock,
  oneTo,
} from './family-blocks.ts'
import { type RollingRung, rollingEndurance } from './rolling-endurance.ts'
import type { WorkoutFamily } from './workout-family.ts'
import { profileIdOf } from './workout-profiles.ts'

const anyLength = [30, 45, 60, 75, 90, 105, 120]
const fromThreeQuarters = [45, 60, 75, 90, 105, 120]
const longLengths = [90, 105, 120]

const easyRide = { warmup: 'easy', cooldown: 'easy', fillPct: 60, fill: 'open' } as const
const steadyWork = {
  warmup: 'standard',
  cooldown: 'standard',
  fillPct: 60,
  durations: fromThreeQuarters,
} as const
const bothSweetSpots = [zoneIdOf('Sweet spot', 3), zoneIdOf('Sweet spot', 4)]

export const recoverySpin: WorkoutFamily<number> = {
  id: 'fam_00VY9xiKkhSR54UFngO7',
  key: 'recovery-spin',
  name: 'Easy spin',
  summary: 'Blood flow and nothing else: the ride that helps the hard ones land.',
  zoneIds: [zoneIdOf('Recovery')],
  profileId: profileIdOf('Traditional'),
  ...easyRide,
  durations: anyLength,
  bounds: { workPct: [40, 55] },
  sources: ['recovery-spin', 'polarised-distribution'],
  rungs: [50],
  main: (pct, seconds) => [makeBlock('endurance', seconds, pct)],
  prescription: (pct) => `Easy spinning at ${pct}% FTP`,
}

export const enduranceSteady: WorkoutFamily<number> = {
  id: 'fam_00VY9xiKk8IVm94b7SOI',
  key: 'endurance-steady',
  name: 'Steady endurance',
  summary: 'Aerobic volume, the base everything else is built on.',
  zoneIds: [zoneIdOf('Endurance')],
  profileId: profileIdOf('Traditional'),
  ...easyRide,
  durations: anyLength,
  bounds: { workPct: [55, 75] },
  sources: ['endurance-steady', 'polarised-distribution'],
  rungs: [65],
  main: (pct, seconds) => [makeBlock('endurance', seconds, pct)],
  prescription: (pct) => `Steady riding at ${pct}% FTP`,
}

export const enduranceHeld: WorkoutFamily<number> = {
  id: 'fam_00VZToxA8PeXC8qPhNVn',
  key: 'endurance-held',
  name: 'Zone 2 Heart Rate',
  summary: 'Zone 2 that stays zone 2: Ormelo moves the watts to hold your heart rate.',
  zoneIds: [zoneIdOf('Endurance')],
  profileId: profileIdOf('Traditional'),
  warmup: 'held',
  cooldown: 'held',
  durations: anyLength,
  fillPct: 65,
  fill: 'open',
  bounds: { workPct: [55, 75] },
  sources: ['endurance-held', 'polarised-distribution'],
  rungs: [65],
  main: (pct, seconds) => [makeBlock('endurance', seconds, pct, { heartPct: 65 })],
  prescription: () => 'Holds 65% of your max heart rate, planned at 65% FTP',
}

export const enduranceRolling: WorkoutFamily<RollingRung> = {
  id: 'fam_00VZkhWr3m2VQzfpHbbF',
  key: 'endurance-rolling',
  name: 'Rolling endurance',
  summary: 'Zone 2 that wanders, the way a ride outside never holds one number.',
  zoneIds: [zoneIdOf('Endurance')],
  profileId: profileIdOf('Traditional'),
  ...easyRide,
  durations: anyLength,
  fillPct: 65,
  bounds: { workPct: [85, 88] },
  sources: ['endurance-rolling', 'polarised-distribution'],
  rungs: [
    [55, 70, undefined],
    [57, 74, [20, 85]],
    [60, 76, [12, 88]],
  ],
  main: rollingEndurance,
  prescription: ([low, high, lift]) => {
    const band = `Rolling riding between ${low} and ${high}% FTP`
    return lift ? `${band}, with a 30 or 60 s lift to ${lift[1]}% about every ${lift[0]} min` : band
  },
}

const spinUpCycleSeconds = 180

export const enduranceCadence: WorkoutFamily<readonly [count: number, seconds: number, rpm: number]> = {
  id: 'fam_00VY9xiKkCSI7WKohXva',
  key: 'endurance-cadence',
  name: 'Cadence drills',
  summary: 'Endurance with fast-pedalling drills for a smoother, quicker stroke.',
  zoneIds: [zoneIdOf('Endurance')],
  profileId: profileIdOf('Intervals'),
  ...easyRide,
  durations: [45, 60, 90],
  bounds: { workPct: [70, 75], cadence: [100, 120] },
  sources: ['endurance-cadence', 'polarised-distribution'],
  rungs: [
    [6, 30, 105],
    [7, 45, 110],
    [8, 60, 115],
  ],
  main: ([count, seconds, cadenceRpm], totalSeconds) => {
    const left = totalSeconds - 600 - count * spinUpCycleSeconds
    if (left < 0) return undefined
    return [
      makeBlock('endurance', 600, 65),
      ...oneTo(count).flatMap((rep) => [
        makeBlock('work', seconds, 72, { cadenceRpm, set: 1, rep }),
        makeBlock('endurance', spinUpCycleSeconds - seconds + (rep === count ? left : 0), 65),
      ]),
    ]
  },
  prescription: ([count, seconds, rpm]) =>
    `${count} × ${seconds} s spin-ups at ${rpm} rpm, one every 3 min, inside steady endurance`,
}

export const enduranceTempo: WorkoutFamily<LongReps> = {
  id: 'fam_00VY9xiKklNdojFmdzNY',
  key: 'endurance-tempo',
  name: 'Endurance with tempo',
  summary: 'A long ride with tempo blocks to make the steady pace cheaper.',
  zoneIds: [zoneIdOf('Endurance'), zoneIdOf('Tempo'), ...bothSweetSpots],
  profileId: profileIdOf('Traditional'),
  ...easyRide,
  durations: longLengths,
  bounds: { workPct: [76, 88] },
  sources: ['endurance-tempo', 'polarised-distribution'],
  rungs: [
    [2, 10, 80],
    [2, 15, 80],
    [3, 12, 80],
    [2, 20, 80],
    [3, 15, 82],
    [2, 25, 82],
    [3, 20, 82],
    [3, 25, 84],
  ],
  main: ([reps, minutes, pct]) => [
    makeBlock('endurance', 600, 65),
    ...oneTo(reps).flatMap((rep) => [
      makeBlock('work', minutes * 60, pct, { set: 1, rep }),
      ...(rep < reps ? [makeBlock('endurance', 600, 65)] : []),
    ]),
  ],
  prescription: ([reps, minutes, pct]) =>
    `${reps} × ${minutes} min tempo at ${pct}% FTP inside a long endurance ride`,
  acts: () => [(freeSeconds) => (freeSeconds >= 3600 ? sweetSpotFinish(freeSeconds) : [])],
}

const sweetSpotFinish = makeAct({
  min: 2,
  max: 4,
  build: (reps) => buildIntervals({ sets: 1, reps, on: [{ seconds: 360, pct: 90 }], offSeconds: 180 }),
  prescription: (count) => `${count} × 6 min at 90% FTP to finish`,
})

export const durability: WorkoutFamily<LongReps> = {
  id: 'fam_00VY9xiKkJMeKZ5hHQ1x',
  key: 'durability',
  name: 'Late efforts',
  summary: 'Efforts at the end of a long ride, when the legs are already tired.',
  zoneIds: [...bothSweetSpots, zoneIdOf('Endurance'), zoneIdOf('Threshold')],
  profileId: profileIdOf('Sustained power'),
  ...easyRide,
  cooldown: 'standard',
  durations: longLengths,
  bounds: { workPct: [88, 96], workRest: [1, 7] },
  sources: ['durability', 'polarised-distribution'],
  rungs: [
    [2, 5, 90],
    [3, 5, 90],
    [2, 10, 90],
    [3, 10, 90],
    [2, 15, 92],
    [3, 12, 94],
  ],
  main: (rung, totalSeconds) => {
    const efforts = longRepsMain(rung)
    const effortSeconds = secondsOf(efforts)
    const lead = totalSeconds - effortSeconds
    return lead >= effortSeconds ? [makeBlock('endurance', lead, 65), ...efforts] : undefined
  },
  prescription: ([reps, minutes, pct]) =>
    `${reps} × ${minutes} min at ${pct}% FTP at the end of a long endurance ride`,
}

const longRepsPrescription = ([reps, minutes, pct]: LongReps) =>
  `${reps} × ${minutes} min at ${pct}% FTP, 5 min recoveries`

export const tempo: WorkoutFamily<LongReps> = {
  id: 'fam_00VY9xiKkyMPaN2R370c',
  key: 'tempo',
  name: 'Tempo',
  summary: 'Steady pressure below threshold: comfortable to start, honest by the end.',
  zoneIds: [zoneIdOf('Tempo'), zoneIdOf('Sweet spot', 3)],
  profileId: profileIdOf('Traditional'),
  ...steadyWork,
  bounds: { workPct: [76, 89], workRest: [1.5, 13] },
  sources: ['tempo', 'power-levels'],
  rungs: [
    [2, 10, 80],
    [2, 15, 80],
    [3, 12, 82],
    [2, 20, 82],
    [3, 15, 84],
    [2, 25, 85],
    [3, 20, 85],
    [2, 30, 86],
    [3, 25, 87],
  ],
  main: longRepsMain,
  prescription: longRepsPrescription,
  acts: (rung) => [
    cappedRepsAct(rung, 120, (step) => [{ ...step, cadenceRpm: 70 }], ' at 70 rpm'),
    kickFinishAct(88, 110),
    extraSteadyAct(rung[2]),
  ],
}

const sweetSpotRungs: readonly LongReps[] = [
  [3, 8, 90],
  [2, 15, 90],
  [3, 12, 91],
  [2, 20, 91],
  [3, 15, 92],
  [2, 25, 92],
  [3, 20, 93],
  [2, 30, 94],
  [4, 20, 94],
]

export const sweetSpot: WorkoutFamily<LongReps> = {
  id: 'fam_00VY9xiKkvs5dL607DDj',
  key: 'sweet-spot',
  name: 'Sweet spot',
  summary: 'Just under threshold, where a lot of training fits in a little time.',
  zoneIds: bothSweetSpots,
  profileId: profileIdOf('Traditional'),
  ...steadyWork,
  bounds: { workPct: [90, 94], workRest: [1.5, 13] },
  sources: ['sweet-spot', 'sweet-spot-coaching', 'power-levels'],
  rungs: sweetSpotRungs,
  main: longRepsMain,
  prescription: longRepsPrescription,
  acts: (rung) => [
    cappedRepsAct(rung, 90, (step) => [{ ...step, cadenceRpm: 95 }], ' at 95 rpm'),
    extraTempoAct,
    extraSteadyAct(rung[2]),
  ],
}

export const sweetSpotBursts: WorkoutFamily<LongReps> = {
  id: 'fam_00VY9xiKk6dG9hWAQBPu',
  key: 'sweet-spot-bursts',
  name: 'Sweet spot with bursts',
  summary: 'Sweet spot that keeps getting interrupted, the way a group ride does.',
  zoneIds: [zoneIdOf('Threshold')],
  profileId: profileIdOf('With bursts'),
  ...steadyWork,
  bounds: { workPct: [88, 132], workRest: [1.5, 13] },
  sources: ['sweet-spot-bursts', 'sweet-spot-coaching'],
  rungs: [
    [2, 8, 90],
    [3, 8, 90],
    [2, 15, 90],
    [3, 12, 90],
    [3, 12, 91],
    [2, 20, 91],
    [3, 15, 91],
    [3, 20, 92],
  ],
  main: ([reps, minutes, pct]) =>
    buildIntervals({
      sets: 1,
      reps,
      on: cyclePattern(minutes * 60, [
        { seconds: 50, pct },
        { seconds: 10, pct: 130 },
      ]),
      offSeconds: 300,
      offPct: 55,
    }),
  prescription: ([reps, minutes, pct]) =>
    `${reps} × ${minutes} min at ${pct}% FTP with a 10 s burst at 130% every minute`,
  acts: (rung) => [
    cappedRepsAct(
      rung,
      75,
      ({ seconds, pct }) =>
        cyclePattern(seconds, [
          { seconds: 100, pct },
          { seconds: 20, pct: 125 },
        ]),
      ' with a 20 s burst at 125% every 2 min',
    ),
    extraTempoAct,
    extraSteadyAct(rung[2]),
    kickFinishAct(),
  ],
}

export const sweetSpotLowCadence: WorkoutFamily<
  readonly [reps: number, minutes: number, pct: number, rpm: number]
> = {
  id: 'fam_00VY9xiKkMyB8tU5rrxB',
  key: 'sweet-spot-low-cadence',
  name: 'Low-cadence sweet spot',
  summary: 'Sweet spot at a grinding cadence, for climbs and for force.',
  zoneIds: bothSweetSpots,
  profileId: profileIdOf('Sustained power'),
  ...steadyWork,
  bounds: { workPct: [90, 94], workRest: [1.5, 13], cadence: [55, 70] },
  sources: ['sweet-spot-low-cadence', 'sweet-spot-coaching'],
  rungs: sweetSpotRungs
    .slice(0, 8)
    .map(([reps, minutes, pct], index) => [reps, minutes, pct, index < 4 ? 65 : 60]),
  main: ([reps, minutes, pct, cadenceRpm]) =>
    buildIntervals({
      sets: 1,
      reps,
      on: [{ seconds: minutes * 60, pct, cadenceRpm }],
      offSeconds: 300,
      offPct: 55,
    }),
  prescription: ([reps, minutes, pct, rpm]) =>
    `${reps} × ${minutes} min at ${pct}% FTP at ${rpm} rpm, 5 min recoveries`,
  acts: ([reps, minutes, pct]) => [
    cappedRepsAct([reps, minutes, pct], 75, (step) => [{ ...step, cadenceRpm: 90 }], ' at 90 rpm', -3),
    extraTempoAct,
    extraSteadyAct(pct),
  ],
}
