import { compareText } from '#core/base/compare-text.ts'
import { addDays, type Day, dayMs, instantOf, localDateOf } from '#core/base/days.ts'
import { errorMessageOf } from '#core/base/errors.ts'
import { type EntityId, idFromKey, newId } from '#core/base/ids.ts'
import { observable, type ReadableValue, type Unsubscribe } from '#core/base/observable-value.ts'
import { setChanged } from '#core/base/same-data.ts'
import { serialQueue } from '#core/base/serial-queue.ts'
import { sharedRun } from '#core/base/shared-run.ts'
import type { WeekSlot } from '#core/contract/records/athlete-records.ts'
import type { PlanSchedule } from '#core/contract/records/calendar-records.ts'
import type { Goal, GoalEndedBy, GoalResult } from '#core/contract/records/goal-records.ts'
import type { GoalSchedule } from '#core/contract/records/schedule-views.ts'
import { scheduleEndDate } from '#core/schedule/schedule-layout.ts'
import { ridingDays } from '#core/schedule/usual-week.ts'
import { averageWeeklyHours } from '#core/training/goals/average-weekly-hours.ts'
import { type GoalMeasurement, goalEnding } from '#core/training/goals/goal-ending.ts'
import {
  checkGoalInput,
  type GoalErrorCode,
  type GoalInput,
  type InputIssue,
} from '#core/training/goals/goal-input.ts'
import { buildGoal, buildMainGoal, planGoal } from '#core/training/goals/goal-record.ts'
import { type GoalRoute, proposeGoalRoute } from '#core/training/goals/goal-route.ts'
import type { GoalRouteInput } from '#core/training/goals/goal-route-input.ts'
import { checkOnTheWayGoal, type GoalYear, goalYear } from '#core/training/goals/goal-year.ts'
import { type RideDay, weeklyHours } from '#core/training/goals/long-ride.ts'
import type { RoutablePlan } from '#core/training/goals/plan-picking.ts'
import type { AccountAccess } from '../account-access.ts'

/** The main goal, those on the way to it, and those that are over. A goal ends; none is ever deleted. */
export interface GoalsService {
  readonly goals: ReadableValue<readonly Goal[]>
  readonly year: ReadableValue<GoalYear>
  readonly loaded: ReadableValue<boolean>
  /** Why the goals could not be read last. */
  readonly loadError: ReadableValue<string | undefined>
  check(input: GoalInput): readonly InputIssue[]
  /** Makes it the main goal; the one before it ends. */
  set(input: GoalInput): Promise<Goal>
  addOnTheWay(input: EventGoalInput, options?: { readonly trainThrough?: boolean }): Promise<Goal>
  end(id: EntityId, endedBy: GoalEndedBy, result?: GoalResult): Promise<void>
  setResult(id: EntityId, result: GoalResult): Promise<void>
  /** Answers the goal that the plan itself became, when the rider had none. */
  planStarted(schedule: PlanSchedule): Promise<Goal | undefined>
  /** Opens the goals again that only this ride had reached. */
  rideDeleted(rideId: EntityId): Promise<void>
  /** Reads the library's plans, so that what is proposed first comes as soon as the rest. */
  readPlans(): Promise<void>
  /** The plans that lead to a stored goal, or to one that is still being thought about. */
  propose(goal: EntityId | GoalInput, options?: RouteOptions): Promise<GoalRoute>
  /** Ends the goals that are over, and answers them. */
  refresh(): Promise<readonly Goal[]>
  reload(): Promise<void>
}

type EventGoalInput = Extract<GoalInput, { readonly kind: 'event' }>

interface RouteOptions extends Pick<GoalRouteInput, 'lead' | 'lastPhase' | 'weekdaysFor' | 'lastDayOf'> {
  readonly hoursPerWeek?: number
  /** Tomorrow unless given. */
  readonly earliestStart?: Day
  readonly takeLead?: boolean
  /** The plan is to start this week. */
  readonly firstWeek?: boolean
}

/** The message is "goal: <code>"; screens have their own words for each code. */
class GoalError extends Error {
  override readonly name = 'GoalError'
  readonly code: GoalErrorCode

  constructor(code: GoalErrorCode) {
    super(`goal: ${code}`)
    this.code = code
  }
}

interface GoalsServiceOptions {
  readonly now: () => number
  readonly store: { list(): Promise<readonly Goal[]>; put(goal: Goal): Promise<void> }
  readonly plans: () => Promise<readonly RoutablePlan[]>
  readonly week: ReadableValue<readonly WeekSlot[]>
  readonly rides: Pick<AccountAccess['rides'], 'history' | 'version'>
  readonly scheduleOf: (id: EntityId) => Promise<GoalSchedule | undefined>
  /** Every plan that was ever on the calendar. */
  readonly schedules: () => Promise<readonly PlanSchedule[]>
  readonly measurements: () => Promise<readonly GoalMeasurement[]>
  /** Hears of goals and measurements that changed elsewhere. */
  readonly onExternalChange: (listener: () => void) => Unsubscribe
  readonly onReadError?: (error: unknown) => void
}

export function createGoalsService(options: GoalsServiceOptions): GoalsService {
  const { now, store, plans, week, rides, scheduleOf, schedules, measurements, onExternalChange } = options
  const { onReadError = (error) => console.error('[goals] could not read goals', error) } = options
  const goals = observable<readonly Goal[]>([])
  const year = observable<GoalYear>(goalYear([]))
  const loaded = observable(false)
  const loadError = observable<string | undefined>(undefined)
  const inTurn = serialQueue()
  const today = () => localDateOf(now())

  async function read(): Promise<void> {
    loadError.set(undefined)
    const stored = await store.list().catch((error: unknown) => {
      loadError.set(errorMessageOf(error))
      throw error
    })
    setChanged(goals, stored)
    setChanged(year, goalYear(stored))
    loaded.set(true)
  }

  async function keep(goal: Goal): Promise<Goal> {
    await store.put(goal)
    await read()
    return goal
  }

  async function goalById(id: EntityId): Promise<Goal> {
    const goal = (await store.list()).find((each) => each.id === id)
    if (!goal) throw new GoalError('not_found')
    return goal
  }

  function ended(goal: Goal, endedBy: GoalEndedBy, result?: GoalResult): Goal {
    const at = instantOf(now())
    return { ...goal, endedAt: at, endedBy, ...(result ? { result } : {}), updatedAt: at }
  }

  const identity = () => ({ id: newId('goal', now()), now: instantOf(now()), today: today() })
  const mainGoal = async () => goalYear(await store.list()).main
  const scheduleOfGoal = async (goal: Goal | undefined) =>
    goal?.scheduleId ? scheduleOf(goal.scheduleId) : undefined

  async function openAgain(wanted: readonly Goal[]): Promise<void> {
    for (const { endedAt: _at, endedBy: _by, result: _result, ...goal } of wanted) {
      await store.put({ ...goal, updatedAt: instantOf(now()) })
    }
    if (wanted.length > 0) await read()
  }

  /** Once each: the clock may be another computer's, and still wrong there. */
  const openedAgain = new Set<EntityId>()
  /** While the computer's clock was ahead, goals ended that still lie before the rider. */
  async function undoEarlyEndings(): Promise<void> {
    const { main } = goalYear(goals.get())
    const early = goals.get().filter((goal) => {
      const isByItself = goal.endedBy === 'condition_met' || goal.endedBy === 'plan_stopped'
      const isAhead = Date.parse(goal.endedAt ?? '') > now() + dayMs
      return isByItself && isAhead && !(main && goal.priority === 'A') && !openedAgain.has(goal.id)
    })
    for (const { id } of early) openedAgain.add(id)
    await openAgain(early)
  }

  async function endFinished(): Promise<readonly Goal[]> {
    await undoEarlyEndings()
    const open = goals.get().filter((goal) => !goal.endedAt)
    if (open.length === 0) return []
    const [history, measured] = await Promise.all([rides.history(), measurements()])
    const rideDates = history.map((ride) => ride.localDate)
    // set on two computers that knew nothing of each other
    const { main, superseded } = goalYear(open)
    const over: Goal[] = superseded.map((goal) => {
      const endedAt = [main?.createdAt ?? '', goal.createdAt].sort().at(-1)!
      return { ...ended(goal, 'rider_changed'), endedAt }
    })
    for (const goal of open.filter((each) => !superseded.includes(each))) {
      const schedule = await scheduleOfGoal(goal)
      // its plan may still be on its way from the server
      if (goal.endCondition === 'plan_complete' && !schedule) continue
      const setOn = localDateOf(goal.createdAt)
      const context = { today: today(), setOn, rideDates, measurements: measured, schedule }
      const ending = goalEnding(goal, context)
      if (ending) over.push(ended(goal, ending.endedBy, ending.result))
    }
    for (const goal of over) await store.put(goal)
    if (over.length > 0) await read()
    if (over.some(({ kind }) => kind === 'plan')) await followPlan()
    return over
  }

  /** The goal of a rider who follows one plan after another is the plan that they are in. */
  async function followPlan(): Promise<void> {
    const next = (await schedules())
      .filter((schedule) => !schedule.endedAt && scheduleEndDate(schedule) >= today())
      .sort((a, b) => compareText(a.startDate, b.startDate))[0]
    if (next && !(await mainGoal())) await becomeGoal(next)
  }

  async function becomeGoal({ id: scheduleId, planId, planName: name, createdAt }: PlanSchedule) {
    const offered = await plans().catch(() => [])
    const categoryKey = offered.find((plan) => plan.id === planId)?.categoryKey
    // two computers may see at the same time that the plan before it is over
    const id = await idFromKey('goal', `plan|${scheduleId}`, Date.parse(createdAt))
    return keep(planGoal({ name, scheduleId, categoryKey }, { id, now: instantOf(now()) }))
  }

  const reload = sharedRun(inTurn, read)
  const refresh = sharedRun(inTurn, endFinished)
  const follow = () => void reload().then(refresh).catch(onReadError)
  follow()
  onExternalChange(follow)
  rides.version.subscribe(() => refresh().catch(onReadError))

  return {
    goals,
    year,
    loaded,
    loadError,
    check: (input) => checkGoalInput(input, today()),
    set: (input) =>
      inTurn(async () => {
        refuseWrong(input, today())
        const before = await mainGoal()
        const goal = buildMainGoal(input, before, identity())
        await store.put(goal)
        if (before) await store.put(ended(before, 'rider_changed'))
        await read()
        return goal
      }),
    addOnTheWay: (input, { trainThrough = false } = {}) =>
      inTurn(async () => {
        refuseWrong(input, today())
        const main = await mainGoal()
        const mainSchedule = await scheduleOfGoal(main)
        const check = checkOnTheWayGoal(main, input.date, today(), { trainThrough, mainSchedule })
        if ('issue' in check) throw new GoalError(check.issue)
        return keep(buildGoal(input, { ...identity(), priority: check.priority }))
      }),
    end: (id, endedBy, result) =>
      inTurn(async () => {
        const goal = await goalById(id)
        if (!goal.endedAt) await keep(ended(goal, endedBy, result))
      }),
    setResult: (id, result) =>
      inTurn(async () => {
        await keep({ ...(await goalById(id)), result, updatedAt: instantOf(now()) })
      }),
    planStarted: (schedule) =>
      inTurn(async () => {
        const { id: scheduleId } = schedule
        const main = await mainGoal()
        if (main) {
          // of several plans a goal knows the first that was not replaced before it began
          const known = await scheduleOfGoal(main)
          const isFirst =
            !main.scheduleId ||
            (known && (schedule.startDate < known.startDate || known.lastDay < known.startDate))
          if (isFirst && main.kind !== 'plan') {
            await keep({ ...main, scheduleId, updatedAt: instantOf(now()) })
          }
          // the new plan may have ended the one that was the goal
          if (main.kind === 'plan') await endFinished()
          return undefined
        }
        return becomeGoal(schedule)
      }),
    rideDeleted: (rideId) =>
      inTurn(async () => {
        const stored = await store.list()
        const reached = stored.filter((goal) => isReachedBy(goal, rideId) && !isFollowed(goal, stored))
        if (reached.length === 0) return
        await openAgain(reached)
        // another ride may have reached it as well
        await endFinished()
      }),
    async readPlans() {
      await plans()
    },
    async propose(wanted, options = {}) {
      const { takeLead = false, firstWeek, earliestStart, hoursPerWeek, ...rest } = options
      const goal =
        typeof wanted === 'string'
          ? await goalById(wanted)
          : buildGoal(wanted, { ...identity(), id: 'gol_preview', priority: 'A' })
      if (goal.kind === 'plan') throw new GoalError('invalid')
      const rideDays = rideDaysOf(week.get())
      const usualHours = weeklyHours(rideDays) || averageWeeklyHours(await rides.history(), today())
      return proposeGoalRoute({
        goal,
        earliestStart: earliestStart ?? addDays(today(), 1),
        hoursPerWeek: hoursPerWeek ?? usualHours,
        rideDays,
        takeLead,
        ...rest,
        firstWeek: firstWeek ? { today: today() } : undefined,
        plans: await plans(),
      })
    },
    refresh,
    reload,
  }
}

function refuseWrong(input: GoalInput, today: Day): void {
  const issue = checkGoalInput(input, today).find(({ severity }) => severity === 'error')
  if (issue) throw new GoalError(issue.code)
}

function isReachedBy({ endedBy, endCondition, result }: Goal, rideId: EntityId): boolean {
  const isMeasured = endCondition === 'target_reached' || endCondition === 'benchmark'
  return endedBy === 'condition_met' && isMeasured && result?.rideId === rideId
}

function isFollowed({ id, endedAt = '' }: Goal, goals: readonly Goal[]): boolean {
  return goals.some((other) => other.id !== id && other.priority === 'A' && other.createdAt >= endedAt)
}

function rideDaysOf(slots: readonly WeekSlot[]): RideDay[] {
  return ridingDays(slots).flatMap(({ weekday, minutes }) => (minutes ? [{ weekday, minutes }] : []))
}
