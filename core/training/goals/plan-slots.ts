import { addDays, type Day, weekdayOf } from '../../base/days.ts'
import { groupBy } from '../../base/group-by.ts'

/** One item of a plan on its calendar day. */
interface PlanSlot<Item> {
  readonly weekNumber: number
  /** Counts the plan's riding days on from its start, as many for each week. */
  readonly slot: number
  readonly date: Day
  readonly position: number
  readonly item: Item
}

interface PlacedItem {
  /** The plan's own day number; only its order within the week counts. */
  readonly day: number
  readonly position: number
}

type Weeks<Item> = readonly { readonly items: readonly Item[] }[]

/** Lays a plan on the rider's weekdays. Its weeks run from the start day on, not from Mondays. */
export function layoutPlanSlots<Item extends PlacedItem>(plan: {
  readonly weeks: readonly { readonly number: number; readonly items: readonly Item[] }[]
  readonly weekdays: readonly number[]
  readonly start: Day
}): PlanSlot<Item>[] {
  const daysPerWeek = planDaysPerWeek(plan.weeks)
  if (plan.weekdays.length !== daysPerWeek) throw new Error(`Pick ${daysPerWeek} days`)
  const offsets = weekdayOffsets(plan.start, plan.weekdays)
  return plan.weeks.flatMap((week, weekIndex) => {
    const firstDay = addDays(plan.start, 7 * weekIndex)
    const days = [...groupBy(week.items, (item) => item.day)].sort(([a], [b]) => a - b)
    return days.flatMap(([, items], dayIndex) =>
      items
        .sort((a, b) => a.position - b.position)
        .map((item) => ({
          weekNumber: week.number,
          slot: weekIndex * daysPerWeek + dayIndex,
          date: addDays(firstDay, offsets[dayIndex] ?? 0),
          position: item.position,
          item,
        })),
    )
  })
}

/** How many weekdays a plan needs: as many as its busiest week rides on. */
export function planDaysPerWeek(weeks: Weeks<Pick<PlacedItem, 'day'>>): number {
  return Math.max(0, ...weeks.map((week) => distinctDays(week.items).length))
}

export function planDayNumbers(weeks: Weeks<Pick<PlacedItem, 'day'>>): number[] {
  return distinctDays(weeks.flatMap((week) => week.items))
}

/** How many days after the start each weekday first comes, soonest first. */
export function weekdayOffsets(start: Day, weekdays: readonly number[]): number[] {
  const startWeekday = weekdayOf(start)
  return weekdays.map((weekday) => (weekday - startWeekday + 7) % 7).sort((a, b) => a - b)
}

function distinctDays(items: readonly Pick<PlacedItem, 'day'>[]): number[] {
  return [...new Set(items.map((item) => item.day))].sort((a, b) => a - b)
}
