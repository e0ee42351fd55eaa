import { formatShortDate } from '#core/base/day-words.ts'
import type { Day } from '#core/base/days.ts'
import type { PlanSchedule } from '#core/contract/records/calendar-records.ts'
import type { PlanWeekInfo } from '#core/contract/records/schedule-views.ts'
import {
  planWeekOfDay,
  scheduleEndDate,
  scheduleStartDate,
  scheduleStatusOn,
  weeksOnCalendar,
} from '#core/schedule/schedule-layout.ts'
import { countNoun } from '#core/words/numbers.ts'

/** Where the rider is in their plan: in the week that is looked at, or else today. */
export function planWhereLine(active: PlanSchedule, shownWeek: PlanWeekInfo | undefined, today: Day): string {
  const end = formatShortDate(scheduleEndDate(active), today)
  if (shownWeek?.scheduleId === active.id) {
    const { weekNumber, weekCount, isRecovery } = shownWeek
    return `Week ${weekNumber} of ${weekCount}${isRecovery ? ' · Recovery week' : ''} · until ${end}`
  }
  const status = scheduleStatusOn(active, today)
  if (status === 'upcoming') {
    const start = formatShortDate(scheduleStartDate(active), today)
    return `Starts ${start} · ${countNoun(weeksOnCalendar(active), 'week', 'weeks')}`
  }
  if (status !== 'running') return `Finished ${end}`
  // days off may hold back the first week itself
  const week = planWeekOfDay(active, today)
  return week === undefined ? `Until ${end}` : `Week ${week} of ${weeksOnCalendar(active)} · until ${end}`
}
