import { addDays, type Day, daysBetween, mondayOf } from '../../base/days.ts'
import type { EventKind } from '../../contract/records/goal-records.ts'
import { type GoalRouteInput, planWeeksOf } from './goal-route-input.ts'

/** One plan of a route, before it is picked; `hold` keeps the rider sharp until the next can start. */
export interface RouteStep {
  readonly role: 'goal' | 'base' | 'build' | 'hold'
  readonly categoryKey: string
  /** Fewer than the plan has, when there is no time for all. */
  readonly weeks?: number
}

export type TimeNote =
  | { readonly code: 'short' }
  | { readonly code: 'no_taper'; readonly eventDate: Day }
  | { readonly code: 'long_horizon'; readonly weeks: number }

interface EventRoute {
  readonly steps: readonly RouteStep[]
  readonly start: Day
  readonly weeksToEvent: number
  readonly notes: readonly TimeNote[]
}

const eventGoalCategories: Readonly<Record<EventKind, string>> = {
  fondo: 'specialty/durability',
  gravel: 'specialty/durability',
  group_ride: 'specialty/durability',
  crit: 'specialty/racing',
  time_trial: 'specialty/climbing',
  hill_climb: 'specialty/climbing',
  indoor_race: 'specialty/racing',
  other: 'specialty/durability',
}
const eventBuildCategories: Readonly<Record<EventKind, string>> = {
  fondo: 'build/sustained',
  gravel: 'build/general',
  group_ride: 'build/general',
  crit: 'build/short',
  time_trial: 'build/sustained',
  hill_climb: 'build/sustained',
  indoor_race: 'build/short',
  other: 'build/general',
}
const baseCategory = 'base/base'
const holdCategory = 'specialty/sharp'
const weeksWithoutBase = 16
const minBlockWeeks = 2

/** Sets the goal plan so that it ends in the event's week, and fills the time before it. */
export function eventRoute(input: GoalRouteInput, eventDate: Day, mainStart: Day): EventRoute {
  const eventKind = input.goal.eventKind ?? 'other'
  const goalCategory = eventGoalCategories[eventKind]
  const goalWeeks = planWeeksOf(input, goalCategory)
  const eventMonday = mondayOf(eventDate)
  const weeksToEventFrom = (day: Day) => Math.ceil((daysBetween(day, addDays(eventMonday, 6)) + 1) / 7)

  let goalStart = addDays(eventMonday, -7 * (goalWeeks - 1))
  if (goalStart < mainStart) {
    if (addDays(mainStart, 7 * (goalWeeks - 1)) > eventDate) {
      const weeksToEvent = weeksToEventFrom(mainStart)
      return {
        steps: [{ role: 'goal', categoryKey: holdCategory, weeks: Math.max(1, weeksToEvent) }],
        start: mainStart,
        weeksToEvent,
        notes: [{ code: 'short' }, { code: 'no_taper', eventDate }],
      }
    }
    // started a little late, its last week still runs over the event
    goalStart = mainStart
  }
  const freeWeeks = Math.floor(daysBetween(mainStart, goalStart) / 7)
  const { blocks, isLongHorizon } = fillWeeks(input, freeWeeks, goalWeeks, eventBuildCategories[eventKind])
  const start = addDays(goalStart, -7 * weeksOf(blocks))
  const weeksToEvent = weeksToEventFrom(start)
  return {
    steps: [...blocks, { role: 'goal', categoryKey: goalCategory }],
    start,
    weeksToEvent,
    notes: isLongHorizon ? [{ code: 'long_horizon', weeks: weeksToEvent }] : [],
  }
}

type Block = Required<RouteStep>

function fillWeeks(input: GoalRouteInput, freeWeeks: number, goalWeeks: number, buildCategory: string) {
  const blocks: Block[] = []
  const add = (role: Block['role'], categoryKey: string): boolean => {
    const weeks = Math.min(freeWeeks - weeksOf(blocks), planWeeksOf(input, categoryKey))
    if (weeks < minBlockWeeks) return false
    blocks.push({ role, categoryKey, weeks })
    return true
  }
  if (freeWeeks + goalWeeks > weeksWithoutBase) add('base', baseCategory)
  const hasBuild = add('build', buildCategory)
  let isLongHorizon = false
  if (freeWeeks + goalWeeks > weeksWithoutBase && hasBuild) {
    while (add('hold', holdCategory)) isLongHorizon = true
  }
  // a rider's first week must not stay empty
  const left = freeWeeks - weeksOf(blocks)
  if (input.firstWeek && left > 0) blocks.push({ role: 'hold', categoryKey: holdCategory, weeks: left })
  return { blocks, isLongHorizon }
}

function weeksOf(blocks: readonly Block[]): number {
  return blocks.reduce((sum, block) => sum + block.weeks, 0)
}
