import { formatOnDay, formatRelativeDay } from '../base/day-words.ts'
import type { Day } from '../base/days.ts'
import type { EventKind } from '../contract/records/goal-records.ts'
import type { GoalInput } from '../training/goals/goal-input.ts'
import type { GoalRoute, RoutePlan } from '../training/goals/goal-route.ts'
import { routeStretches } from '../training/goals/route-stretches.ts'
import { formatHours } from './durations.ts'
import { daysAwayWords, describeGoal, eventKindWords } from './goals.ts'
import { countNoun } from './numbers.ts'
import { stripVolumeEnding } from './plan-names.ts'
import { weekdayListWords } from './weekdays.ts'

/** A stretch of a sentence; names of plans stand in italics. */
type Phrase = string | { readonly plan: string }

const closeTo = 0.15

/** What the plans that lead to a goal are, why and when, in one sentence. */
export function planProposalText(route: GoalRoute, goal: GoalInput, today: Day): readonly Phrase[] {
  const { recommendation: lead, benchmarkDate } = route
  const clauses: Phrase[][] = []
  if (lead?.taken && lead.plan) {
    const purpose = lead.kind === 're_entry' ? 'ease back in' : 'get used to the trainer'
    const from = formatRelativeDay(lead.startDate, today)
    clauses.push([{ plan: stripVolumeEnding(lead.plan.name) }, ` from ${from}, a week to ${purpose}`])
  }
  for (const [index, each] of routeStretches(route.plans).entries()) {
    if (!each.plan) continue
    const from = ` from ${formatRelativeDay(each.startDate, today)}, ${routePlanRole(each, goal)}`
    const name = { plan: stripVolumeEnding(each.plan.name) }
    clauses.push(index === 0 ? [name, from, rideTime(each, route)] : ['then ', name, from])
  }
  return [
    goalReason(goal, today),
    ...clauses.flatMap((clause, index) => (index === 0 ? clause : ['; ', ...clause])),
    benchmarkDate ? `. Ramp test ${formatOnDay(benchmarkDate, today)}.` : '.',
  ]
}

/** `8 weeks to the week of your crit` */
export function routePlanRole({ role, weeks }: RoutePlan, goal: GoalInput): string {
  const length = countNoun(Math.round(weeks), 'week', 'weeks')
  if (role === 'hold') return `${length} keeping you sharp`
  return role === 'goal' && goal.kind === 'event'
    ? `${length} to the week of your ${eventWord(goal.eventKind)}`
    : length
}

function goalReason(goal: GoalInput, today: Day): string {
  switch (goal.kind) {
    case 'event':
      return `For your ${eventWord(goal.eventKind)} ${formatOnDay(goal.date, today)}, ${daysAwayWords(goal.date, today)}. `
    case 'fitness':
      return 'For fitness. '
    case 'comeback':
      return 'Back from a break. '
    default:
      return `For ${describeGoal(goal, today)}. `
  }
}

/** `, about 3 h 30 a week on Mon and Sat, which is close to your 4 h` */
function rideTime({ plan, weekdays }: RoutePlan, { riderHours }: GoalRoute): string {
  if (!plan) return ''
  const { hoursPerWeek: hours } = plan
  const days = weekdays.length > 0 ? ` on ${weekdayListWords(weekdays)}` : ''
  const about = `, about ${formatHours(hours)} a week${days}`
  if (!riderHours) return about
  const isClose = Math.abs(hours - riderHours) <= closeTo * riderHours
  const comparison = isClose ? 'close to' : hours > riderHours ? 'more than' : 'less than'
  return `${about}, which is ${comparison} your ${formatHours(riderHours)}`
}

function eventWord(kind: EventKind | undefined): string {
  return eventKindWords[kind ?? 'other'].toLowerCase()
}
