import { roundTo } from '#core/base/statistics.ts'
import type { RideSample } from '#core/contract/records/ride-records.ts'
import type { WorkoutStep } from '#core/contract/records/workout-records.ts'
import { sampleWorkoutSeconds } from '#core/training/workouts/workout-seconds.ts'
import { perSecondTargetWatts, stepSeconds, stepStarts } from '#core/training/workouts/workout-targets.ts'

interface AskedOptions {
  readonly ftpWatts: number
  readonly samples: readonly RideSample[]
  /** Where a ride that still goes on has come to, and the intensity of all that follows. */
  readonly ahead?: { readonly from: number; readonly intensityPct: number }
}

/** Any share of the planned power from `low` to `high` rounds to the whole watts that were asked for. */
interface ShareRange {
  readonly low: number
  readonly high: number
}

const asPlanned: ShareRange = { low: 1, high: 1 }

/**
 * The steps at the power that the ride asked for, cut where its intensity changed. What was not ridden stays as it
 * was planned.
 */
export function askedSteps(
  steps: readonly WorkoutStep[],
  { ftpWatts, samples, ahead }: AskedOptions,
): readonly WorkoutStep[] {
  const planned = perSecondTargetWatts(steps, ftpWatts)
  const asked: (number | undefined)[] = []
  const seconds = sampleWorkoutSeconds(samples, steps)
  samples.forEach(({ targetWatts }, index) => {
    asked[seconds[index]!] = targetWatts
  })
  const aheadShare = (ahead?.intensityPct ?? 100) / 100

  function shareAt(second: number): ShareRange {
    if (ahead && second >= ahead.from) return { low: aheadShare, high: aheadShare }
    const [plan = 0, watts] = [planned[second], asked[second]]
    if (watts === undefined || !(plan > 0)) return asPlanned
    return { low: (watts - 0.5) / plan, high: (watts + 0.5) / plan }
  }

  const { starts } = stepStarts(steps)
  return steps.flatMap((step, index) => {
    const length = stepSeconds(step)
    const pieces: WorkoutStep[] = []
    let from = 0
    let share: ShareRange | undefined
    for (let second = 0; second < length; second += 1) {
      const here = shareAt(starts[index]! + second)
      const both = share
        ? { low: Math.max(share.low, here.low), high: Math.min(share.high, here.high) }
        : here
      if (share && both.low > both.high) {
        pieces.push(pieceOf(step, { from, to: second, share }))
        from = second
        share = here
      } else {
        share = both
      }
    }
    return share ? [...pieces, pieceOf(step, { from, to: length, share })] : []
  })
}

function pieceOf(
  step: WorkoutStep,
  { from, to, share: { low, high } }: { from: number; to: number; share: ShareRange },
): WorkoutStep {
  const share = low <= 1 && high >= 1 ? 1 : (low + high) / 2
  const seconds = to - from
  // whole zones must not be missed by a rounding error
  const scaled = (pct: number) => roundTo(pct * share, 5)
  switch (step.kind) {
    case 'steady':
      return { ...step, seconds, pct: scaled(step.pct) }
    case 'ramp': {
      const { fromPct, toPct } = step
      const pctAt = (second: number) => scaled(fromPct + ((toPct - fromPct) * second) / stepSeconds(step))
      return { ...step, seconds, fromPct: pctAt(from), toPct: pctAt(to) }
    }
    case 'heart':
      return { ...step, seconds, planPct: scaled(step.planPct) }
    case 'free':
      return { ...step, seconds }
  }
}
