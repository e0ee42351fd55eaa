import { expect, it } from 'vitest'
import type { RideSample } from '#core/contract/records/ride-records.ts'
import type { WorkoutStep } from '#core/contract/records/workout-records.ts'
import { askedSteps } from './asked-steps.ts'

const ftpWatts = 187
const steps: readonly WorkoutStep[] = [
  { kind: 'steady', seconds: 60, pct: 100 },
  { kind: 'ramp', seconds: 100, fromPct: 50, toPct: 100 },
  { kind: 'free', seconds: 60 },
  { kind: 'steady', seconds: 60, pct: 80 },
]
const plannedPct = (second: number) => (second < 60 ? 100 : 50 + (second - 60 + 0.5) / 2)
/** Ridden up to the middle of the ramp, with less intensity from the middle of the first step on. */
const samples = Array.from({ length: 110 }, (_, t): RideSample => {
  const intensity = t < 30 ? 1 : 0.7
  const targetWatts = Math.round((plannedPct(t) / 100) * ftpWatts * intensity)
  return { t, timestamp: t, stepIndex: t < 60 ? 0 : 1, targetWatts }
})
/** Whole percentages, as the watts were whole. */
const told = (asked: readonly WorkoutStep[]) =>
  asked.map((step) => {
    if (step.kind === 'ramp') return `${step.seconds} s ${Math.round(step.fromPct)}–${Math.round(step.toPct)}`
    return step.kind === 'steady' ? `${step.seconds} s ${Math.round(step.pct)}` : `${step.seconds} s free`
  })

it('keeps the targets that a ride had, and plans what was not ridden', () => {
  expect(told(askedSteps(steps, { ftpWatts, samples }))).toEqual([
    ...['30 s 100', '30 s 70'],
    ...['50 s 35–52', '50 s 75–100'],
    ...['60 s free', '60 s 80'],
  ])
})

it('draws what is still ahead at the intensity of now, also where it was ridden before', () => {
  const ahead = { from: 40, intensityPct: 130 }
  expect(told(askedSteps(steps, { ftpWatts, samples, ahead }))).toEqual([
    ...['30 s 100', '10 s 70', '20 s 130'],
    ...['100 s 65–130', '60 s free', '60 s 104'],
  ])
})
