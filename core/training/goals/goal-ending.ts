import { compareText } from '../../base/compare-text.ts'
import { addDays, type Day, type Instant, localDateOf, mondayOf } from '../../base/days.ts'
import type { EntityId } from '../../base/ids.ts'
import type { Goal, GoalEndedBy, GoalMetric, GoalResult } from '../../contract/records/goal-records.ts'
import type { GoalSchedule } from '../../contract/records/schedule-views.ts'
import { defaultEndWeeks } from './goal-record.ts'

export interface GoalMeasurement {
  readonly metric: GoalMetric
  /** Of a power; an FTP has none. */
  readonly durationSeconds?: number
  readonly value: number
  readonly low?: number
  readonly high?: number
  readonly measuredAt: Instant
  /** Measured by a ramp test or a benchmark. */
  readonly test: boolean
  readonly anchorId?: EntityId
  readonly rideId?: EntityId
}

export interface GoalEndingContext {
  readonly today: Day
  readonly setOn: Day
  readonly rideDates: readonly Day[]
  readonly measurements?: readonly GoalMeasurement[]
  readonly schedule?: GoalSchedule | undefined
}

interface GoalEnding {
  readonly endedBy: GoalEndedBy
  readonly reason:
    | 'date_passed'
    | 'target_reached'
    | 'backstop'
    | 'weeks_of_riding'
    | 'benchmark'
    | 'plan_complete'
    | 'plan_stopped'
  readonly result?: GoalResult
}

/** Back from a break the first test that counts comes after about three weeks, and no sooner than this. */
const easyDays = 14
/** How far a value without a range may be off. */
const uncertainty = 0.03

/** How an open goal has ended, or nothing while it goes on. */
export function goalEnding(goal: Goal, context: GoalEndingContext): GoalEnding | undefined {
  if (goal.endedAt) return undefined
  const { today, setOn, rideDates, measurements = [], schedule } = context
  const isBackstopPassed = goal.backstopDate !== undefined && today > goal.backstopDate
  switch (goal.endCondition) {
    case 'date':
      return goal.date !== undefined && today > goal.date ? met('date_passed') : undefined
    case 'target_reached': {
      const own = goalMeasurementsOf(goal, measurements)
      const reached = own.find((measurement) => reachesGoalTarget(goal, measurement))
      if (reached) return met('target_reached', reached)
      return isBackstopPassed ? met('backstop', bestGoalMeasurement(goal, own)) : undefined
    }
    case 'weeks_of_riding': {
      const weeks = weeksOfRiding(rideDates, setOn, today)
      return weeks >= (goal.endWeeks ?? defaultEndWeeks) ? met('weeks_of_riding') : undefined
    }
    case 'benchmark': {
      // one before them tells where the easy weeks begin
      const begunOn = hasDays(schedule) && schedule.startDate > setOn ? schedule.startDate : setOn
      const easyUntil = addDays(begunOn, easyDays)
      const test = oldestFirst(measurements).find(
        ({ test, metric, measuredAt }) => test && metric === 'ftp' && localDateOf(measuredAt) >= easyUntil,
      )
      if (test) return met('benchmark', test)
      return isBackstopPassed ? met('backstop') : undefined
    }
    case 'plan_complete': {
      const stopped: GoalEnding = { endedBy: 'plan_stopped', reason: 'plan_stopped' }
      if (!hasDays(schedule)) return stopped
      if (today <= schedule.lastDay) return undefined
      return schedule.endedAt ? stopped : met('plan_complete')
    }
  }
}

/** One that another plan took the place of before it began has none. */
function hasDays(schedule: GoalSchedule | undefined): schedule is GoalSchedule {
  return schedule !== undefined && schedule.startDate <= schedule.lastDay
}

/** The day by which a goal is over; nothing for one that only riding ends. */
export function goalEndDate(goal: Goal, schedule: GoalSchedule | undefined): Day | undefined {
  if (goal.endCondition === 'date') return goal.date
  if (goal.endCondition === 'plan_complete') return schedule?.lastDay
  return goal.backstopDate
}

/** The measurements since the goal was set that speak of it, oldest first. */
function goalMeasurementsOf(goal: Goal, measurements: readonly GoalMeasurement[]): GoalMeasurement[] {
  const isOfGoal = ({ metric, durationSeconds }: GoalMeasurement) =>
    metric === goal.metric && (metric !== 'power' || durationSeconds === goal.targetDurations[0])
  return oldestFirst(measurements).filter((each) => isOfGoal(each) && each.measuredAt >= goal.createdAt)
}

/** Whether a goal ended because the rider reached its number, and not because its time was up. */
export function wasReached({ metric, endedBy, targetValue, result }: Goal): boolean {
  if (endedBy !== 'condition_met' || targetValue === undefined || result?.value === undefined) return false
  return metric === 'climb_time' ? result.value <= targetValue : result.value >= targetValue
}

/** Certain enough: the worst end of the measurement's range reaches the target. */
function reachesGoalTarget(goal: Goal, { value, low, high }: GoalMeasurement): boolean {
  if (goal.targetValue === undefined) return false
  return isTimeGoal(goal)
    ? (high ?? value * (1 + uncertainty)) <= goal.targetValue
    : (low ?? value * (1 - uncertainty)) >= goal.targetValue
}

/** The earlier of equal ones; expects the oldest first. */
function bestGoalMeasurement(
  goal: Goal,
  measurements: readonly GoalMeasurement[],
): GoalMeasurement | undefined {
  const isBetter = (a: number, b: number) => (isTimeGoal(goal) ? a < b : a > b)
  return measurements.reduce<GoalMeasurement | undefined>(
    (best, each) => (best && !isBetter(each.value, best.value) ? best : each),
    undefined,
  )
}

function goalResultOf({ value, measuredAt, anchorId, rideId }: GoalMeasurement): GoalResult {
  return { value, measuredAt, ...(anchorId ? { anchorId } : {}), ...(rideId ? { rideId } : {}) }
}

/** Whole weeks with a ride; the current one is not over yet. */
function weeksOfRiding(rideDates: readonly Day[], setOn: Day, today: Day): number {
  const thisWeek = mondayOf(today)
  const weeks = rideDates.filter((date) => date >= setOn && date < thisWeek).map(mondayOf)
  return new Set(weeks).size
}

function met(reason: GoalEnding['reason'], measurement?: GoalMeasurement): GoalEnding {
  return { endedBy: 'condition_met', reason, ...(measurement ? { result: goalResultOf(measurement) } : {}) }
}

function oldestFirst(measurements: readonly GoalMeasurement[]): GoalMeasurement[] {
  return measurements.toSorted((a, b) => compareText(a.measuredAt, b.measuredAt))
}

/** Less is better. */
function isTimeGoal(goal: Goal): boolean {
  return goal.metric === 'climb_time'
}
