import { addDays, type Day } from '../../base/days.ts'
import {
  fromToday,
  type GoalRouteInput,
  type LeadIn,
  mainPlanStart,
  pickedPlan,
  planStartMonday,
  planWeekdays,
} from './goal-route-input.ts'
import type { RoutablePlan } from './plan-picking.ts'

type Because = NonNullable<LeadIn['because']>

export interface LeadInRecommendation {
  readonly kind: LeadIn['kind']
  readonly because: Because
  readonly reason: string
  readonly categoryKey: string
  readonly plan?: RoutablePlan
  readonly weekdays: readonly number[]
  readonly startDate: Day
  readonly endDate: Day
  readonly from?: Day
  readonly taken: boolean
}

const leadInCategories: Readonly<Record<LeadIn['kind'], string>> = {
  re_entry: 'base/coming-back',
  warm_up: 'base/getting-started',
}
const leadInReasons: Readonly<Record<Because, string>> = {
  break: 'You’ve been off the bike a while, so these rides ease you back in before the plan gets harder.',
  new: 'You’re new to this, so these rides let you get to know the trainer before anything hard.',
  inactive:
    'It’s been a long time since you rode regularly, so these rides let you get used to the trainer before anything hard.',
}

export function leadInRecommendation(input: GoalRouteInput): LeadInRecommendation | undefined {
  const lead = input.lead ?? (input.goal.kind === 'comeback' ? ({ kind: 're_entry' } as const) : undefined)
  if (!lead) return undefined
  const because = lead.because ?? (lead.kind === 're_entry' ? 'break' : 'new')
  const categoryKey = leadInCategories[lead.kind]
  const { plan } = pickedPlan(input, categoryKey)
  const startDate = input.firstWeek ? planStartMonday(input.firstWeek.today) : input.earliestStart
  return {
    kind: lead.kind,
    because,
    reason: leadInReasons[because],
    categoryKey,
    ...(plan ? { plan } : {}),
    weekdays: planWeekdays(input, plan),
    startDate,
    endDate: addDays(mainPlanStart(input, true), -1),
    ...fromToday(input, startDate),
    taken: input.takeLead,
  }
}
