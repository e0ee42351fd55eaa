import { addDays, mondayOf } from '#core/base/days.ts'
import type { DayRange } from '#core/contract/records/schedule-views.ts'
import type { Area } from './bridge-area.ts'

/** Whole weeks of about a year: the account answers for little more at a time. */
const daysAtOnce = 7 * 55

/** Reads any stretch of the calendar: a plan with a long time off in it, and the way to a distant event. */
export function wholeCalendar({ weeks }: Area<'calendar'>): Area<'calendar'> {
  return {
    async weeks({ from, to }) {
      const parts: DayRange[] = []
      for (let start = from; start <= to; ) {
        const next = addDays(mondayOf(start), daysAtOnce)
        parts.push({ from: start, to: next <= to ? addDays(next, -1) : to })
        start = next
      }
      return (await Promise.all(parts.map((part) => weeks(part)))).flat()
    },
  }
}
