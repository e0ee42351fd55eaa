import type { WorkoutBlock } from './workout-family.ts'

/** One step of a repetition. */
export type OnStep = { readonly seconds: number; readonly pct: number; readonly cadenceRpm?: number }
export type LongReps = readonly [reps: number, minutes: number, pct: number]

type IntervalSpec = {
  readonly sets: number
  readonly reps: number
  readonly on: readonly OnStep[]
  readonly offSeconds?: number
  readonly offPct?: number
  readonly setRestSeconds?: number
  readonly setRestPct?: number
}

const restPctDefault = 50

export function makeBlock(
  role: WorkoutBlock['role'],
  seconds: number,
  pct: number,
  extra: Omit<WorkoutBlock, 'role' | 'seconds' | 'pct'> = {},
): WorkoutBlock {
  return { role, seconds, pct, ...extra }
}

export function buildIntervals({
  sets,
  reps,
  on,
  offSeconds = 0,
  offPct = restPctDefault,
  setRestSeconds = 300,
  setRestPct = restPctDefault,
}: IntervalSpec): WorkoutBlock[] {
  return oneTo(sets).flatMap((set) => [
    ...oneTo(reps).flatMap((rep) => [
      ...workBlocks(on, set, rep),
      ...(rep < reps && offSeconds > 0 ? [makeBlock('rest', offSeconds, offPct, { set })] : []),
    ]),
    ...(set < sets ? [makeBlock('rest', setRestSeconds, setRestPct, { set })] : []),
  ])
}

/** One set whose repetitions may differ from each other. */
export function buildRepeats(
  count: number,
  stepsOfRep: (rep: number) => readonly OnStep[],
  restSeconds: number,
  restPct = restPctDefault,
): WorkoutBlock[] {
  return oneTo(count).flatMap((rep) => [
    ...workBlocks(stepsOfRep(rep), 1, rep),
    ...(rep < count && restSeconds > 0 ? [makeBlock('rest', restSeconds, restPct, { set: 1 })] : []),
  ])
}

const shortestPieceSeconds = 5

/** The pattern again and again until the time is full; a last scrap too short to ride joins the piece before it. */
export function cyclePattern(totalSeconds: number, pattern: readonly OnStep[]): OnStep[] {
  const pieces: OnStep[] = []
  let left = totalSeconds
  while (left > 0) {
    const step = pattern[pieces.length % pattern.length]!
    const seconds = Math.min(step.seconds, left)
    pieces.push({ ...step, seconds })
    left -= seconds
  }
  const last = pieces.at(-1)
  const beforeLast = pieces.at(-2)
  if (!last || !beforeLast || last.seconds >= shortestPieceSeconds) return pieces
  return [...pieces.slice(0, -2), { ...beforeLast, seconds: beforeLast.seconds + last.seconds }]
}

/** The step with its last seconds at another intensity. */
export function withFinish(step: OnStep, pct: number, finishSeconds = 30): OnStep[] {
  return [
    { ...step, seconds: step.seconds - finishSeconds },
    { ...step, seconds: finishSeconds, pct },
  ]
}

/** The step broken by three surges of 30 s, and eased between them so that it stays about as hard. */
export function withThreeSurges(step: OnStep, surgePct: number): OnStep[] {
  const baseSeconds = step.seconds - 90
  const between = Math.round((baseSeconds * 2) / 7 / 5) * 5
  const basePct = Math.round((step.pct * step.seconds - surgePct * 90) / baseSeconds)
  return [between, between, baseSeconds - 2 * between].flatMap((seconds) => [
    { ...step, seconds: 30, pct: surgePct },
    { ...step, seconds, pct: basePct },
  ])
}

/** An attack every four minutes of an endurance ride. */
export function attackBlocks(count: number, seconds: number, pct: number): WorkoutBlock[] {
  return [
    makeBlock('endurance', 300, 65),
    ...oneTo(count).flatMap((rep) => [
      makeBlock('work', seconds, pct, { set: 1, rep }),
      makeBlock('endurance', 240 - seconds, 65),
    ]),
  ]
}

/** Each pyramid is a list of work minutes; a rest lasts as long as the effort before it, three minutes at most. */
export function pyramidBlocks(pyramids: readonly (readonly number[])[], pct: number): WorkoutBlock[] {
  return pyramids.flatMap((efforts, index) => {
    const set = index + 1
    return [
      ...efforts.flatMap((minutes, effort) => [
        makeBlock('work', minutes * 60, pct, { set, rep: effort + 1 }),
        ...(effort < efforts.length - 1
          ? [makeBlock('rest', Math.min(minutes, 3) * 60, restPctDefault, { set })]
          : []),
      ]),
      ...(set < pyramids.length ? [makeBlock('rest', 300, restPctDefault, { set })] : []),
    ]
  })
}

export function longRepsMain([reps, minutes, pct]: LongReps): WorkoutBlock[] {
  return buildIntervals({ sets: 1, reps, on: [{ seconds: minutes * 60, pct }], offSeconds: 300, offPct: 55 })
}

/** 2 % more with every repetition, up to the stated intensity in the last. */
export function buildingPct(pct: number, rep: number, reps: number): number {
  return pct - 2 * (reps - rep)
}

export function countTimesMinutes(count: number, minutes: number): string {
  return count === 1 ? `${minutes} min` : `${count} × ${minutes} min`
}

export function oneTo(count: number): number[] {
  return Array.from({ length: Math.max(0, count) }, (_, index) => index + 1)
}

function workBlocks(steps: readonly OnStep[], set: number, rep: number): WorkoutBlock[] {
  return steps.map(({ seconds, pct, cadenceRpm }) =>
    makeBlock('work', seconds, pct, { ...(cadenceRpm === undefined ? {} : { cadenceRpm }), set, rep }),
  )
}
