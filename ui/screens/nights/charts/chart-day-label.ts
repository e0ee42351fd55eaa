import { formatDayMonth, shortMonthName, shortWeekdayNames, splitDay } from '#core/base/day-words.ts'
import { weekdayOf } from '#core/base/days.ts'
import type { NightsChartDay } from '#core/schedule/night-days.ts'

const mostWeekdays = 7
const mostDays = 31
/** Before the next month, there is no room for the name of the first day's one. */
const roomForMonth = 14

/** What stands under a day of a chart: there is room for few of them. */
export function chartDayLabel(days: readonly NightsChartDay[], index: number): string | undefined {
  const { day, upcoming } = days[index]!
  const [, month, date] = splitDay(day)
  if (days.length > mostDays) {
    const isCrowded = days.slice(1, roomForMonth).some((each) => splitDay(each.day)[2] === 1)
    return date === 1 || (index === 0 && !isCrowded) ? shortMonthName(month) : undefined
  }
  if (upcoming) return 'Today'
  if (days.length <= mostWeekdays) return shortWeekdayNames[weekdayOf(day)]
  return date % 5 === 1 && index < days.length - 3 ? formatDayMonth(day) : undefined
}
