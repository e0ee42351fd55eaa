import { addMonths, shortMonthName, splitDay } from '#core/base/day-words.ts'
import type { Day } from '#core/base/days.ts'

interface MonthTick {
  readonly day: Day
  readonly label?: string
}

const mostLabels = 8

/** The first days of the months after `from`, up to `to`, labelled as far as there is room. */
export function monthTicks(from: Day, to: Day): MonthTick[] {
  const days: Day[] = []
  for (let day = addMonths(from, 1); day <= to; day = addMonths(day, 1)) days.push(day)
  const every = Math.max(1, Math.ceil(days.length / mostLabels))
  return days.map((day, index) => (index % every === 0 ? { day, label: labelOf(day, index === 0) } : { day }))
}

function labelOf(day: Day, isFirst: boolean): string {
  const [year, month] = splitDay(day)
  if (month === 1) return String(year)
  return isFirst ? `${shortMonthName(month)} ${year}` : shortMonthName(month)
}
