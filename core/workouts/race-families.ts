import { zoneIdOf } from './catalog-zones.ts'
import {
  anaerobicActs,
  extraSteadyAct,
  extraSweetSpotAct,
  extraTempoAct,
  extraThresholdAct,
  makeAct,
  type RepeatRung,
} from './family-acts.ts'
import {
  attackBlocks,
  buildIntervals,
  countTimesMinutes,
  cyclePattern,
  makeBlock,
  type OnStep,
} from './family-blocks.ts'
import type { WorkoutBlock, WorkoutFamily } from './workout-family.ts'
import { profileIdOf } from './workout-profiles.ts'

const fromThreeQuarters = [45, 60, 75, 90, 105, 120]
const fromAnHour = [60, 75, 90, 105, 120]
const raceWork = {
  zoneIds: [zoneIdOf('Anaerobic')],
  warmup: 'sprint',
  cooldown: 'standard',
  durations: fromThreeQuarters,
  fillPct: 60,
} as const

export const anaerobicOneMinute: WorkoutFamily<RepeatRung> = {
  id: 'fam_00VY9xiKk2KMGyi2NZqS',
  key: 'anaerobic-1min',
  name: 'One-minute repeats',
  summary: 'A minute well above threshold, again and again: the anaerobic engine.',
  profileId: profileIdOf('Intervals'),
  ...raceWork,
  bounds: { workPct: [120, 140], workRest: [0.2, 0.6] },
  sources: ['anaerobic-1min', 'interval-review'],
  rungs: [
    [1, 6, 125],
    [1, 8, 125],
    [2, 5, 125],
    [2, 6, 128],
    [2, 6, 132],
    [2, 8, 132],
    [3, 6, 135],
    [3, 7, 135],
  ],
  main: ([sets, reps, pct]) =>
    buildIntervals({ sets, reps, on: [{ seconds: 60, pct }], offSeconds: 180, setRestSeconds: 360 }),
  prescription: ([sets, reps, pct]) => `${sets * reps} × 1 min at ${pct}% FTP, 3 min recoveries`,
  acts: ([sets, reps, pct]) =>
    anaerobicActs({
      min: 3,
      max: half(sets * reps),
      build: (count) =>
        buildIntervals({ sets: 1, reps: count, on: [{ seconds: 30, pct: pct + 15 }], offSeconds: 150 }),
      prescription: (count) => `${count} × 30 s at ${pct + 15}% FTP, 2½ min recoveries`,
    }),
}

export const anaerobicTwoMinutes: WorkoutFamily<RepeatRung> = {
  id: 'fam_00VY9xiKkN0byMXHg8s3',
  key: 'anaerobic-2min',
  name: 'Two-minute repeats',
  summary: 'Two minutes over the limit, the length of a short climb or a bridge.',
  profileId: profileIdOf('Intervals'),
  ...raceWork,
  bounds: { workPct: [120, 130], workRest: [0.3, 0.8] },
  sources: ['anaerobic-2min', 'interval-review'],
  rungs: [
    [1, 4, 120],
    [1, 5, 120],
    [1, 6, 120],
    [1, 6, 123],
    [2, 4, 123],
    [2, 5, 125],
    [2, 6, 125],
    [2, 6, 128],
  ],
  main: ([sets, reps, pct]) =>
    buildIntervals({ sets, reps, on: [{ seconds: 120, pct }], offSeconds: 240, setRestSeconds: 480 }),
  prescription: ([sets, reps, pct]) => `${sets * reps} × 2 min at ${pct}% FTP, 4 min recoveries`,
  acts: ([sets, reps, pct]) =>
    anaerobicActs({
      min: 3,
      max: half(sets * reps) + 1,
      build: (count) =>
        buildIntervals({ sets: 1, reps: count, on: [{ seconds: 60, pct: pct + 8 }], offSeconds: 180 }),
      prescription: (count) => `${count} × 1 min at ${pct + 8}% FTP, 3 min recoveries`,
    }),
}

export const microbursts: WorkoutFamily<RepeatRung> = {
  id: 'fam_00VY9xiKkdZDqZZ2YWDy',
  key: 'microbursts',
  name: '15/15 microbursts',
  summary: 'Fifteen-second kicks with no time to recover between them.',
  profileId: profileIdOf('On-offs'),
  ...raceWork,
  bounds: { workPct: [130, 145], workRest: [0.4, 1.2] },
  sources: ['microbursts', 'short-intervals-30-15'],
  rungs: [
    [2, 10, 135],
    [3, 10, 135],
    [3, 12, 135],
    [3, 12, 140],
    [3, 15, 140],
    [4, 12, 140],
    [4, 15, 142],
    [5, 15, 142],
  ],
  main: ([sets, reps, pct]) =>
    buildIntervals({ sets, reps, on: [{ seconds: 15, pct }], offSeconds: 15, setRestSeconds: 300 }),
  prescription: ([sets, reps, pct]) => `${sets} sets of ${reps} × 15 s at ${pct}% FTP, 15 s off`,
  acts: ([sets, mainReps, mainPct]) => {
    const reps = Math.max(4, Math.round(mainReps / 2))
    const pct = mainPct - 15
    return anaerobicActs({
      min: 1,
      max: half(sets),
      build: (count) =>
        buildIntervals({
          sets: count,
          reps,
          on: [{ seconds: 30, pct }],
          offSeconds: 30,
          setRestSeconds: 300,
        }),
      prescription: (count) => `${setsOf(count)} of ${reps} × 30 s at ${pct}% FTP, 30 s off`,
    })
  },
}

export const anaerobicTwentyTen: WorkoutFamily<readonly [sets: number, pct: number]> = {
  id: 'fam_00VY9xiKki75diXPT9eA',
  key: 'anaerobic-20-10',
  name: 'Anaerobic 20/10s',
  summary: 'Twenty on, ten off, eight times: four minutes that feel longer.',
  profileId: profileIdOf('On-offs'),
  ...raceWork,
  bounds: { workPct: [125, 148], workRest: [0.4, 1] },
  sources: ['anaerobic-20-10', 'interval-review'],
  rungs: [
    [2, 130],
    [2, 135],
    [3, 135],
    [3, 140],
    [4, 140],
    [4, 145],
    [5, 145],
    [6, 145],
  ],
  main: ([sets, pct]) =>
    buildIntervals({
      sets,
      reps: 8,
      on: [{ seconds: 20, pct }],
      offSeconds: 10,
      offPct: 40,
      setRestSeconds: 360,
    }),
  prescription: ([sets, pct]) => `${sets} sets of 8 × 20 s at ${pct}% FTP, 10 s off, 6 min between sets`,
  acts: ([sets, pct]) =>
    anaerobicActs({
      min: 1,
      max: half(sets),
      build: (count) =>
        buildIntervals({
          sets: count,
          reps: 8,
          on: [{ seconds: 15, pct: pct - 5 }],
          offSeconds: 15,
          setRestSeconds: 360,
        }),
      prescription: (count) => `${setsOf(count)} of 8 × 15 s at ${pct - 5}% FTP, 15 s off`,
    }),
}

export const sprints: WorkoutFamily<
  readonly [reps: number, seconds: number, pct: number, restMinutes: number]
> = {
  id: 'fam_00VY9xiKkW6j1p55kT5U',
  key: 'sprints',
  name: 'Sprints',
  summary: 'Short, maximal sprints with full recovery: speed, not fitness.',
  profileId: profileIdOf('Intervals'),
  ...raceWork,
  zoneIds: [zoneIdOf('Sprint')],
  durations: fromAnHour,
  bounds: { workPct: [170, 250], workRest: [0.03, 0.15], cadence: [100, 120] },
  sources: ['sprints'],
  rungs: [
    [6, 10, 180, 3],
    [8, 10, 180, 3],
    [6, 15, 180, 3],
    [8, 15, 200, 3],
    [10, 15, 200, 4],
    [8, 20, 200, 4],
    [10, 20, 200, 4],
    [12, 20, 200, 4],
  ],
  main: ([reps, seconds, pct, restMinutes]) =>
    buildIntervals({
      sets: 1,
      reps,
      on: [{ seconds, pct, cadenceRpm: 110 }],
      offSeconds: restMinutes * 60,
    }),
  prescription: ([reps, seconds, pct]) => `${reps} × ${seconds} s sprints at ${pct}% FTP, full recoveries`,
  acts: ([reps, seconds, pct, restMinutes]) => [
    makeAct({
      min: 3,
      max: half(reps),
      build: (count) =>
        buildIntervals({
          sets: 1,
          reps: count,
          on: [{ seconds, pct: pct - 20, cadenceRpm: 90 }],
          offSeconds: restMinutes * 60,
        }),
      prescription: (count) => `${count} × ${seconds} s seated sprints at ${pct - 20}% FTP from 90 rpm`,
    }),
    extraTempoAct,
    extraSweetSpotAct,
    extraSteadyAct(88),
  ],
}

export const attacks: WorkoutFamily<readonly [count: number, seconds: number, pct: number]> = {
  id: 'fam_00VY9xiKkXWEGFkmyOJs',
  key: 'attacks',
  name: 'Attacks',
  summary: 'An endurance ride broken by attacks you have to answer.',
  profileId: profileIdOf('Attacks'),
  ...raceWork,
  durations: fromAnHour,
  bounds: { workPct: [138, 146] },
  sources: ['attacks'],
  rungs: [
    [6, 30, 140],
    [8, 30, 140],
    [6, 45, 140],
    [8, 45, 140],
    [8, 45, 145],
    [10, 45, 145],
    [12, 45, 145],
    [14, 45, 145],
  ],
  main: ([count, seconds, pct]) => attackBlocks(count, seconds, pct),
  prescription: ([count, seconds, pct]) => `${count} attacks of ${seconds} s at ${pct}% FTP, one every 4 min`,
  acts: ([mainCount, seconds, pct]) => [
    makeAct({
      min: 4,
      max: mainCount,
      build: (count) => attackBlocks(count, seconds, pct).slice(1),
      prescription: (count) => `${count} more attacks of ${seconds} s at ${pct}% FTP`,
    }),
    extraTempoAct,
    extraSteadyAct(88),
  ],
}

export const critSim: WorkoutFamily<readonly [reps: number, minutes: number]> = {
  id: 'fam_00VY9xiKkZSUHaP68oIY',
  key: 'crit-sim',
  name: 'Criterium simulation',
  summary: 'Corner, sprint, settle, repeat: the rhythm of a criterium.',
  profileId: profileIdOf('Mixed intervals'),
  ...raceWork,
  zoneIds: [zoneIdOf('Anaerobic'), zoneIdOf('VO2 max')],
  bounds: { workPct: [94, 136], workRest: [1.5, 4] },
  progression: 'work',
  sources: ['crit-sim', 'interval-review'],
  rungs: [
    [2, 8],
    [2, 10],
    [3, 8],
    [3, 10],
    [3, 11],
    [3, 12],
    [3, 15],
    [4, 12],
  ],
  main: ([reps, minutes]) => laps(reps, minutes, 20, 135),
  prescription: ([reps, minutes]) => `${reps} × ${minutes} min of race surges: 20 s at 135%, 40 s at 95% FTP`,
  acts: ([reps, minutes]) => [
    makeAct({
      min: 1,
      max: half(reps),
      build: (count) => laps(count, minutes, 15, 145),
      prescription: (count) =>
        `${countTimesMinutes(count, minutes)} of closing laps: 15 s at 145%, 45 s at 95% FTP`,
    }),
    extraTempoAct,
    extraSteadyAct(92),
  ],
}

export const mixed: WorkoutFamily<
  readonly [thresholdReps: number, thresholdMinutes: number, vo2Reps: number, anaerobicReps: number]
> = {
  id: 'fam_00VY9xiKkoAHnhj5I3Xi',
  key: 'mixed',
  name: 'Mixed intervals',
  summary: 'Threshold, then VO2 max, then anaerobic: every system in one ride.',
  profileId: profileIdOf('Mixed intervals'),
  ...raceWork,
  zoneIds: [zoneIdOf('Threshold'), zoneIdOf('VO2 max'), zoneIdOf('Anaerobic')],
  warmup: 'openers',
  durations: fromAnHour,
  bounds: { workPct: [95, 131], workRest: [0.6, 2.5] },
  progression: 'work',
  sources: ['mixed', 'interval-review'],
  rungs: [
    [1, 6, 2, 4],
    [1, 8, 3, 6],
    [2, 6, 3, 6],
    [2, 8, 4, 8],
    [2, 10, 4, 8],
    [2, 10, 5, 10],
  ],
  main: ([thresholdReps, thresholdMinutes, vo2Reps, anaerobicReps]) => [
    ...oneSet(1, thresholdReps, { seconds: thresholdMinutes * 60, pct: 97 }, 240),
    makeBlock('rest', 300, 50),
    ...oneSet(2, vo2Reps, { seconds: 180, pct: 112 }, 180),
    makeBlock('rest', 300, 50),
    ...oneSet(3, anaerobicReps, { seconds: 30, pct: 130 }, 30),
  ],
  prescription: ([thresholdReps, thresholdMinutes, vo2Reps, anaerobicReps]) =>
    `${countTimesMinutes(thresholdReps, thresholdMinutes)} at 97%, ${vo2Reps} × 3 min at 112%, ${anaerobicReps} × 30 s at 130% FTP`,
  acts: ([, , vo2Reps, anaerobicReps]) => [
    makeAct({
      min: 1,
      max: half(vo2Reps),
      build: (count) => [
        ...oneSet(1, count, { seconds: 120, pct: 115 }, 120),
        makeBlock('rest', 240, 50),
        ...oneSet(2, half(anaerobicReps), { seconds: 20, pct: 140 }, 40),
      ],
      prescription: (count) =>
        `${countTimesMinutes(count, 2)} at 115% and ${half(anaerobicReps)} × 20 s at 140% FTP`,
    }),
    extraThresholdAct,
    extraTempoAct,
    extraSteadyAct(90),
  ],
}

function laps(reps: number, minutes: number, surgeSeconds: number, surgePct: number): WorkoutBlock[] {
  const on = cyclePattern(minutes * 60, [
    { seconds: surgeSeconds, pct: surgePct },
    { seconds: 60 - surgeSeconds, pct: 95 },
  ])
  return buildIntervals({ sets: 1, reps, on, offSeconds: 360 })
}

function oneSet(set: number, reps: number, on: OnStep, offSeconds: number): WorkoutBlock[] {
  return buildIntervals({ sets: 1, reps, on: [on], offSeconds }).map((block) => ({ ...block, set }))
}

function setsOf(count: number): string {
  return `${count} ${count > 1 ? 'sets' : 'set'}`
}

function half(count: number): number {
  return Math.ceil(count / 2)
}
