import { addDays, type Day, mondayOf } from '#core/base/days.ts'

/** A month as text, `2026-10`. */
export type Month = string

export function monthOf(day: Day): Month {
  return day.slice(0, 7)
}

export function addMonths(month: Month, months: number): Month {
  const count = Number(month.slice(0, 4)) * 12 + Number(month.slice(5)) - 1 + months
  return `${String(Math.floor(count / 12)).padStart(4, '0')}-${String((count % 12) + 1).padStart(2, '0')}`
}

/** The weeks that hold the month, each from Monday; nothing stands where another month's day would. */
export function weeksOfMonth(month: Month): readonly (readonly (Day | undefined)[])[] {
  const weeks: (Day | undefined)[][] = []
  const next = `${addMonths(month, 1)}-01`
  for (let monday = mondayOf(`${month}-01`); monday < next; monday = addDays(monday, 7)) {
    weeks.push(
      Array.from({ length: 7 }, (_, weekday) => addDays(monday, weekday)).map((day) =>
        monthOf(day) === month ? day : undefined,
      ),
    )
  }
  return weeks
}
