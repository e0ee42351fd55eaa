import { addDays, type Day, daysBetween, mondayOf } from '../../base/days.ts'
import type { EventKind } from '../../contract/records/goal-records.ts'
import { type GoalRouteInput, planWeeksOf, stretchOf } from './goal-route-input.ts'
import { lastDayWithoutDaysOff, latestStart } from './ridden-weeks.ts'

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
  const { lastDayOf = lastDayWithoutDaysOff } = input
  const weekAfter = addDays(mondayOf(eventDate), 7)
  const weeksToEventFrom = (day: Day) => Math.ceil(daysBetween(day, weekAfter) / 7)
  /** Whether the last of so many weeks from the main start on begins by the event. */
  const isInTime = (categoryKey: string, weeks: number) =>
    addDays(lastDayOf(mainStart, stretchOf(input, categoryKey, weeks)), -6) <= eventDate

  let goalStart = latestStart(weekAfter, stretchOf(input, goalCategory, goalWeeks), lastDayOf)
  if (goalStart < mainStart) {
    if (!isInTime(goalCategory, goalWeeks)) {
      const weeksToEvent = weeksToEventFrom(mainStart)
      let weeks = Math.max(1, weeksToEvent)
      while (weeks > 1 && !isInTime(holdCategory, weeks)) weeks -= 1
      return {
        steps: [{ role: 'goal', categoryKey: holdCategory, weeks }],
        start: mainStart,
        weeksToEvent,
        notes: [{ code: 'short' }, { code: 'no_taper', eventDate }],
      }
    }
    // started a little late, its last week still runs over the event
    goalStart = mainStart
  }
  const { blocks, start, isLongHorizon } = fillUntil(goalStart, mainStart, input, {
    goalWeeks,
    buildCategory: eventBuildCategories[eventKind],
  })
  const weeksToEvent = weeksToEventFrom(start)
  return {
    steps: [...blocks, { role: 'goal', categoryKey: goalCategory }],
    start,
    weeksToEvent,
    notes: isLongHorizon ? [{ code: 'long_horizon', weeks: weeksToEvent }] : [],
  }
}

type Block = Required<RouteStep>

interface GoalBlock {
  readonly goalWeeks: number
  readonly buildCategory: string
}

/** As many weeks as the time before the goal plan has room for, around the days off in it. */
function fillUntil(goalStart: Day, mainStart: Day, input: GoalRouteInput, goal: GoalBlock) {
  const { lastDayOf = lastDayWithoutDaysOff } = input
  for (let freeWeeks = Math.floor(daysBetween(mainStart, goalStart) / 7); ; freeWeeks -= 1) {
    const filled = fillWeeks(input, freeWeeks, goal)
    const start = filled.blocks.reduceRight(
      (before, { categoryKey, weeks }) =>
        latestStart(before, stretchOf(input, categoryKey, weeks), lastDayOf),
      goalStart,
    )
    if (start >= mainStart) return { ...filled, start }
  }
}

function fillWeeks(input: GoalRouteInput, freeWeeks: number, { goalWeeks, buildCategory }: GoalBlock) {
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
