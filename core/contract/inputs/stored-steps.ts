import { isNumber, recordOf } from '../../base/unknown-values.ts'
import { cadenceField } from '../../training/workouts/workout-targets.ts'
import type { WorkoutStep } from '../records/workout-records.ts'

export type StepFault = 'duration' | 'steady' | 'ramp' | 'heart' | 'kind'

/** A step with the fields that count when it is ridden, or what keeps it from being one. */
export function readStep(value: unknown): WorkoutStep | StepFault {
  const step = recordOf(value)
  if (!step || !isNumber(step.seconds)) return 'duration'
  const { kind, seconds, pct, fromPct, toPct, planPct, floorPct, ceilingPct } = step
  const cadence = cadenceField(step.cadenceRpm)
  switch (kind) {
    case 'steady':
      return isNumber(pct) ? { kind, seconds, pct, ...cadence } : 'steady'
    case 'ramp':
      return isNumber(fromPct) && isNumber(toPct) ? { kind, seconds, fromPct, toPct, ...cadence } : 'ramp'
    case 'free':
      return { kind, seconds }
    case 'heart':
      if (!isNumber(pct) || !isNumber(planPct)) return 'heart'
      return {
        kind,
        seconds,
        pct,
        planPct,
        ...(isNumber(floorPct) ? { floorPct } : {}),
        ...(isNumber(ceilingPct) ? { ceilingPct } : {}),
        ...cadence,
      }
    default:
      return 'kind'
  }
}
