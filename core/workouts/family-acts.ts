import { secondsOf } from '../training/rides/seconds-of.ts'
import {
  buildIntervals,
  buildRepeats,
  countTimesMinutes,
  type LongReps,
  makeBlock,
  type OnStep,
  withFinish,
} from './family-blocks.ts'
import type { FamilyAct, WorkoutBlock, WorkoutFamily } from './workout-family.ts'

/** More work, counted in repetitions, sets or minutes. */
type ActSpec = {
  readonly min: number
  readonly max: number
  readonly step?: number
  /** Easy riding between the main set and the act. */
  readonly bridgeSeconds?: number
  readonly build: (count: number) => readonly WorkoutBlock[]
  readonly prescription: (count: number) => string
}

const bridgePct = 65

export function makeAct({
  min,
  max,
  step = 1,
  bridgeSeconds = 600,
  build,
  prescription,
}: ActSpec): FamilyAct {
  return (freeSeconds) => {
    const options = []
    for (let count = max; count >= min; count -= step) {
      const blocks = build(count)
      if (bridgeSeconds + secondsOf(blocks) > freeSeconds) continue
      options.push({
        blocks: [makeBlock('endurance', bridgeSeconds, bridgePct), ...blocks],
        prescription: prescription(count),
      })
    }
    return options
  }
}

function steadyAct(
  pct: number,
  minMinutes: number,
  maxMinutes: number,
  { step = 5, bridgeSeconds = 600 } = {},
): FamilyAct {
  return makeAct({
    min: minMinutes,
    max: maxMinutes,
    step,
    bridgeSeconds,
    build: (minutes) => [makeBlock('work', minutes * 60, pct, { set: 1, rep: 1 })],
    prescription: (minutes) => `${minutes} min at ${pct}% FTP`,
  })
}

export const extraTempoAct = steadyAct(82, 10, 30)
export const extraSweetSpotAct = steadyAct(90, 10, 20)
export const extraThresholdAct = steadyAct(95, 10, 20)
export const extraSteadyAct = (pct: number) => steadyAct(pct, 8, 15, { step: 1, bridgeSeconds: 300 })

export function kickFinishAct(pct = 88, kickPct = 120): FamilyAct {
  return makeAct({
    min: 3,
    max: 4,
    build: (count) => buildRepeats(count, () => withFinish({ seconds: 420, pct }, kickPct), 180),
    prescription: (count) => `${count} × 7 min at ${pct}% FTP, each finishing with 30 s at ${kickPct}%`,
  })
}

/** More repetitions of the main set's kind, up to a total of work minutes. */
export function moreRepsAct(
  reps: number,
  minutes: number,
  usedMinutes: number,
  restMinutes: number,
  stepsOfRep: (rep: number, count: number) => readonly OnStep[],
  prescription: (count: number) => string,
  capMinutes = 60,
): FamilyAct {
  return makeAct({
    min: 1,
    max: Math.min(reps, Math.floor((capMinutes - usedMinutes) / minutes)),
    build: (count) => buildRepeats(count, (rep) => stepsOfRep(rep, count), restMinutes * 60),
    prescription,
  })
}

/** More long repetitions, changed a little, up to a total of work minutes. */
export function cappedRepsAct(
  [reps, minutes, mainPct]: LongReps,
  capMinutes: number,
  transform: (step: OnStep) => readonly OnStep[],
  ending: string,
  deltaPct = 0,
): FamilyAct {
  const pct = mainPct + deltaPct
  return makeAct({
    min: 1,
    max: Math.min(reps, Math.floor((capMinutes - reps * minutes) / minutes)),
    build: (count) => buildRepeats(count, () => transform({ seconds: minutes * 60, pct }), 300, 55),
    prescription: (count) => `${countTimesMinutes(count, minutes)} at ${pct}% FTP${ending}`,
  })
}

export function anaerobicActs(spec: ActSpec): readonly FamilyAct[] {
  return [makeAct(spec), extraSweetSpotAct, extraTempoAct, extraSteadyAct(88)]
}

export function vo2Acts(spec: ActSpec): readonly FamilyAct[] {
  return [makeAct({ ...spec, bridgeSeconds: 900 }), extraThresholdAct, extraTempoAct, extraSteadyAct(90)]
}

export type RepeatRung = readonly [sets: number, reps: number, pct: number]

/** What a family of short on-offs does, with fewer sets of another rhythm as its act. */
export function repeatFamily(
  onSeconds: number,
  offSeconds: number,
  setRestSeconds: number,
  act: { readonly on: number; readonly off: number; readonly pctDelta: number },
): Pick<Required<WorkoutFamily<RepeatRung>>, 'main' | 'prescription' | 'acts'> {
  return {
    main: ([sets, reps, pct]) =>
      buildIntervals({ sets, reps, on: [{ seconds: onSeconds, pct }], offSeconds, setRestSeconds }),
    prescription: ([sets, reps, pct]) =>
      `${sets} sets of ${reps} × ${onSeconds} s at ${pct}% FTP, ${offSeconds} s off, ${setRestSeconds / 60} min between sets`,
    acts: ([sets, mainReps, mainPct]) => {
      const reps = Math.round((mainReps * onSeconds) / act.on)
      const pct = mainPct + act.pctDelta
      return vo2Acts({
        min: 1,
        max: Math.ceil(sets / 2),
        build: (count) =>
          buildIntervals({
            sets: count,
            reps,
            on: [{ seconds: act.on, pct }],
            offSeconds: act.off,
            setRestSeconds,
          }),
        prescription: (count) =>
          `${count} ${count > 1 ? 'sets' : 'set'} of ${reps} × ${act.on} s at ${pct}% FTP, ${act.off} s off`,
      })
    },
  }
}
