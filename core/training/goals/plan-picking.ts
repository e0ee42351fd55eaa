import type { EntityId } from '../../base/ids.ts'
import type { PlanVolume } from '../../contract/records/plan-records.ts'
import { bestRideDays } from './best-ride-days.ts'
import type { RideDay } from './long-ride.ts'

/** A plan of the library, as far as the choice between plans needs it. */
export interface RoutablePlan {
  readonly id: EntityId
  readonly name: string
  readonly categoryKey: string
  readonly volume: PlanVolume
  readonly masters: boolean
  readonly weekCount: number
  readonly hoursPerWeek: number
  readonly daysPerWeek: number
  /** The weekdays that it was written for, over all its weeks. */
  readonly planDays: readonly number[]
}

/** What does not fit about the picked plan. */
export type PlanNote =
  | { readonly code: 'no_plan'; readonly categoryKey: string }
  | {
      readonly code: 'over_hours'
      readonly categoryKey: string
      readonly planHours: number
      readonly riderHours: number
    }
  | {
      readonly code: 'too_few_days'
      readonly categoryKey: string
      readonly needed: number
      readonly have: number
    }
  | {
      readonly code: 'volume_missing'
      readonly categoryKey: string
      readonly wanted: PlanVolume
      readonly proposed: PlanVolume
    }

const volumes: readonly PlanVolume[] = ['low', 'mid', 'high']
const hoursTolerance = 1.1
/** A plan for these suits whoever has not shown how long they ride a week. */
const likelyHours = 4

/** The largest plan of the category that the rider has the hours and days for, else the smallest. */
export function pickPlanForCategory(
  plans: readonly RoutablePlan[],
  categoryKey: string,
  riderHours: number | undefined,
  rideDayCount: number,
): { readonly plan?: RoutablePlan; readonly notes: readonly PlanNote[] } {
  const candidates = plans
    .filter((plan) => plan.categoryKey === categoryKey && !plan.masters)
    .sort((a, b) => volumes.indexOf(a.volume) - volumes.indexOf(b.volume))
  const hasHours = (plan: RoutablePlan) => plan.hoursPerWeek <= hoursTolerance * (riderHours ?? likelyHours)
  // a rider who has not said on which days they ride can ride on any
  const hasDays = (plan: RoutablePlan) => rideDayCount === 0 || plan.daysPerWeek <= rideDayCount
  const fitting = candidates.findLast((candidate) => hasHours(candidate) && hasDays(candidate))
  const plan = fitting ?? candidates[0]
  if (!plan) return { notes: [{ code: 'no_plan', categoryKey }] }

  const notes: PlanNote[] = []
  if (riderHours !== undefined && !fitting && !hasHours(plan)) {
    notes.push({ code: 'over_hours', categoryKey, planHours: plan.hoursPerWeek, riderHours })
  }
  if (!hasDays(plan)) {
    notes.push({ code: 'too_few_days', categoryKey, needed: plan.daysPerWeek, have: rideDayCount })
  }
  const wanted = volumeOfHours(riderHours)
  if (riderHours !== undefined && !candidates.some(({ volume }) => volume === wanted)) {
    notes.push({ code: 'volume_missing', categoryKey, wanted, proposed: plan.volume })
  }
  return { plan, notes }
}

export function volumeOfHours(hours = likelyHours): PlanVolume {
  if (hours >= 7.5) return 'high'
  return hours >= 5 ? 'mid' : 'low'
}

export function longestRideWeekdays(rideDays: readonly RideDay[], count: number): number[] {
  return bestRideDays(rideDays, count, (a, b) => b.minutes - a.minutes)
}
