import { expect, it } from 'vitest'
import type { RideSample } from '../../contract/records/ride-records.ts'
import type { WorkoutStep } from '../../contract/records/workout-records.ts'
import { mergeAdjacentSteps, mergeStepPair } from './step-merging.ts'
import { compactWorkoutSteps, sampleWorkoutSeconds } from './workout-seconds.ts'

const steady = (seconds: number, pct: number, more = {}): WorkoutStep => ({
  kind: 'steady',
  seconds,
  pct,
  ...more,
})
const ramp = (seconds: number, fromPct: number, toPct: number): WorkoutStep => ({
  kind: 'ramp',
  seconds,
  fromPct,
  toPct,
})
const heart = (seconds: number, more = {}): WorkoutStep => ({
  kind: 'heart',
  seconds,
  pct: 65,
  planPct: 60,
  ...more,
})
const group = { id: 'a', part: 'rest' }

it('neighbours merge only when the two ride like one', () => {
  const cases: [WorkoutStep, WorkoutStep, WorkoutStep | undefined][] = [
    [steady(300, 60), steady(300, 60), steady(600, 60)],
    [steady(59.5, 60, { group }), steady(60.4, 60), steady(120, 60, { group })],
    [steady(300, 60), steady(300, 61), undefined],
    [steady(300, 60, { cadenceRpm: 90 }), steady(300, 60), undefined],
    [
      { kind: 'free', seconds: 10, group },
      { kind: 'free', seconds: 5 },
      { kind: 'free', seconds: 15 },
    ],
    [{ kind: 'free', seconds: 10 }, steady(5, 60), undefined],
    [ramp(100, 50, 60), ramp(100, 60, 70), ramp(200, 50, 70)],
    [ramp(100, 50, 60), ramp(100, 60.005, 70.005), ramp(200, 50, 70.005)],
    [ramp(100, 50, 60), ramp(100, 60, 80), undefined],
    [ramp(100, 50, 60), ramp(100, 60.02, 70.02), undefined],
    [heart(60), heart(60), heart(120)],
    [heart(60), heart(60, { floorPct: 40 }), undefined],
    [heart(60), steady(60, 60), undefined],
  ]
  for (const [a, b, both] of cases) expect(mergeStepPair(a, b)).toEqual(both)
  const a = steady(60, 60)
  const b = steady(60, 90)
  expect(mergeAdjacentSteps([a, a, a, b, a])).toEqual({
    steps: [steady(180, 60), b, a],
    indexOf: [0, 0, 0, 1, 2],
  })
})

it('samples keep their second of the workout when its steps merge', () => {
  const steps = [steady(60, 60), steady(60, 60), steady(60, 90)]
  const sampleAt = (stepIndex: number | undefined, t: number): RideSample => ({
    t,
    timestamp: t,
    ...(stepIndex === undefined ? {} : { stepIndex }),
  })
  const straight = Array.from({ length: 180 }, (_, t) => sampleAt(Math.floor(t / 60), t))
  const compact = compactWorkoutSteps(steps, straight)
  expect(compact.steps).toEqual([steady(120, 60), steady(60, 90)])
  expect(compact.samples.map((sample) => sample.stepIndex)).toEqual(straight.map((_, t) => (t < 120 ? 0 : 1)))
  expect(compact.samples.some((sample) => 'workoutSecond' in sample)).toBe(false)

  // skips to the second step after half a minute, and jumps within the last one
  const skipped = [
    ...straight.slice(0, 31),
    ...straight.slice(60, 130),
    { ...sampleAt(2, 130), workoutSecond: 170 },
    sampleAt(9, 131),
    sampleAt(undefined, 132),
  ]
  const rewritten = compactWorkoutSteps(steps, skipped)
  expect(rewritten.samples[31]).toMatchObject({ stepIndex: 0, workoutSecond: 60 })
  expect(rewritten.samples[32]).not.toHaveProperty('workoutSecond')
  expect(sampleWorkoutSeconds(rewritten.samples, rewritten.steps)).toEqual(
    sampleWorkoutSeconds(skipped, steps),
  )

  const untouched = compactWorkoutSteps([steps[0]!, steps[2]!], skipped)
  expect(untouched).toEqual({ steps: [steps[0], steps[2]], samples: skipped })
})
