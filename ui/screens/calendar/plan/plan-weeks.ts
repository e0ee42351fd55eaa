import { addDays, type Day } from '#core/base/days.ts'
import type { EntityId } from '#core/base/ids.ts'
import { present } from '#core/base/present.ts'
import type { ScheduledWorkout } from '#core/contract/records/calendar-records.ts'
import type { CalendarWeek } from '#core/contract/records/schedule-views.ts'

/** A week of a plan as the calendar holds it now. */
export interface PlanWeekModel {
  readonly monday: Day
  readonly number: number
  /** Skipped ones too. */
  readonly rows: readonly ScheduledWorkout[]
  readonly seconds: number
  readonly load: number
  readonly isRecovery: boolean
  /** How far it got, once it has begun. */
  readonly status?: string
  /** The name of days off that fall into it. */
  readonly daysOff?: string
}

/** The goal that a plan leads to, as its weeks show it. */
export interface GoalMarker {
  readonly date: Day
  readonly words: string
}

/** A week that is numbered again, because the plan was moved, shows again only with rides of its own. */
export function planWeeksOf(
  weeks: readonly CalendarWeek[],
  scheduleId: EntityId,
  today: Day,
): PlanWeekModel[] {
  const listed = new Set<number>()
  const models: PlanWeekModel[] = []
  for (const { start, days, planWeeks } of weeks) {
    const info = planWeeks.find((week) => week.scheduleId === scheduleId && week.weekNumber > 0)
    if (!info) continue
    const rows = days
      .flatMap(({ planned }) => planned)
      .filter((row) => row.scheduleId === scheduleId && row.status !== 'removed')
    if (listed.has(info.weekNumber) && rows.length === 0) continue
    listed.add(info.weekNumber)
    const ridden = rows.filter(({ status }) => status !== 'skipped')
    const planBreak = days.find((day) => day.planBreak)?.planBreak
    models.push(
      present<PlanWeekModel>({
        monday: start,
        number: info.weekNumber,
        rows,
        seconds: ridden.reduce((sum, { durationSeconds = 0 }) => sum + durationSeconds, 0),
        load: ridden.reduce((sum, { load = 0 }) => sum + load, 0),
        isRecovery: info.isRecovery,
        status: planWeekProgress(rows, today),
        daysOff: planBreak && (planBreak.name.trim() || 'Days off'),
      }),
    )
  }
  return models
}

export function isGoalWeek({ monday }: Pick<PlanWeekModel, 'monday'>, goal: GoalMarker | undefined): boolean {
  return goal !== undefined && goal.date >= monday && goal.date <= addDays(monday, 6)
}

/** `2 of 4 ridden · 1 missed · 1 skipped` */
function planWeekProgress(rows: readonly ScheduledWorkout[], today: Day): string | undefined {
  if (!rows.some(({ date }) => date <= today)) return undefined
  const count = (is: (row: ScheduledWorkout) => boolean) => rows.filter(is).length
  const parts = [
    [count(({ status, date }) => status === 'planned' && date < today), 'missed'],
    [count(({ status }) => status === 'skipped'), 'skipped'],
    [count(({ status, date }) => status === 'planned' && date >= today), 'to come'],
  ] as const
  return [
    `${count(({ status }) => status === 'done')} of ${rows.length} ridden`,
    ...parts.filter(([rides]) => rides > 0).map(([rides, word]) => `${rides} ${word}`),
  ].join(' · ')
}
