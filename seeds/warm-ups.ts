import type { WorkoutStep } from '#core/contract/records/workout-records.ts'
import type { WorkoutFamily } from '#core/workouts/workout-family.ts'

/** What time is left is ridden between easing in and priming, so that the legs are awake when the work begins. */
type WarmUp = { readonly ease: readonly WorkoutStep[]; readonly prime: readonly WorkoutStep[] }

const steady = (seconds: number, pct: number): WorkoutStep => ({ kind: 'steady', seconds, pct })
const ramp = (seconds: number, fromPct: number, toPct: number): WorkoutStep => ({
  kind: 'ramp',
  seconds,
  fromPct,
  toPct,
})

const openers = (seconds: number, pct: number): readonly WorkoutStep[] =>
  [1, 2, 3].flatMap(() => [steady(seconds, pct), steady(60 - seconds, 50)])

export const warmUps: Readonly<Record<WorkoutFamily['warmup'], WarmUp>> = {
  easy: { ease: [ramp(300, 40, 60)], prime: [] },
  held: { ease: [ramp(300, 45, 60)], prime: [] },
  short: { ease: [ramp(240, 45, 75)], prime: [steady(60, 90), steady(60, 55)] },
  standard: { ease: [ramp(240, 45, 65)], prime: [steady(60, 75), steady(60, 88), steady(60, 55)] },
  openers: { ease: [ramp(240, 45, 70)], prime: [...openers(20, 110), steady(60, 50)] },
  sprint: { ease: [ramp(240, 45, 70)], prime: [...openers(10, 140), steady(60, 50)] },
}

export const coolDowns: Readonly<Record<WorkoutFamily['cooldown'], readonly WorkoutStep[]>> = {
  easy: [ramp(240, 55, 40)],
  held: [ramp(300, 60, 40)],
  standard: [ramp(240, 60, 40)],
}
