import type { Day } from '../base/days.ts'
import type { EntityId } from '../base/ids.ts'
import type { CalendarWeek } from '../contract/records/schedule-views.ts'
import { summariseWeekLoad } from '../schedule/week-load.ts'
import { countNoun } from './numbers.ts'

/** `2 of 4 rides done · Load 95 of 210`: how far the rider got with a week of a plan that holds rides. */
export function planWeekDoneWords(
  week: Pick<CalendarWeek, 'days'>,
  scheduleId: EntityId,
  today: Day,
): string | undefined {
  const rows = week.days
    .flatMap(({ planned }) => planned)
    .filter((row) => row.scheduleId === scheduleId && row.status !== 'removed' && row.status !== 'skipped')
  if (rows.length === 0) return undefined
  const done = rows.filter(({ status }) => status === 'done').length
  const { riddenLoad, plannedLoad } = summariseWeekLoad(week, today)
  // with rides beside the plan Today counts more than these
  const ridden = week.days.flatMap(({ rides }) => rides).length
  const planned = ridden > done ? 'planned ' : ''
  const rides = countNoun(rows.length, `${planned}ride`, `${planned}rides`)
  const load = `Load ${Math.round(riddenLoad)} of ${Math.round(plannedLoad)}`
  return `${done} of ${rides} done · ${load}`
}
