import type { Day } from '../base/days.ts'
import type { CalendarWeek, CalendarWeekDay } from '../contract/records/schedule-views.ts'
import { plannedStillOpen } from '../schedule/day-items.ts'
import { summariseWeekLoad } from '../schedule/week-load.ts'
import { completesScheduledWorkout } from '../training/workouts/completed-workout.ts'
import { countNoun } from './numbers.ts'
import { joinFacts } from './phrases.ts'

/**
 * `2 of 4 rides done · Load 95 of 210`: how far the rider got with a week, counting every ride that its days show.
 * Nothing of a week without any.
 */
export function weekDoneWords(week: Pick<CalendarWeek, 'days'>, today: Day): string | undefined {
  const { days } = week
  const rides = days.flatMap((day) => day.rides)
  const open = days.flatMap((day) => plannedStillOpen(day, today)).length
  if (rides.length + open === 0) return undefined
  const { riddenLoad, plannedLoad, isLoadKnown } = summariseWeekLoad(week, today)
  const load = isLoadKnown && `Load ${Math.round(riddenLoad)}`
  const done = rides.filter(completesScheduledWorkout).length
  const stopped = days.filter((day) => isCutShortDay(day, today)).length
  const all = countNoun(done + stopped + open, 'ride', 'rides')
  if (open === 0) return joinFacts(all, load)
  return joinFacts(`${done} of ${all} done`, load && `${load} of ${Math.round(plannedLoad)}`)
}

/** Whether what was ridden on a day was stopped too early to count, and nothing of the day is left to ride. */
function isCutShortDay(day: CalendarWeekDay, today: Day): boolean {
  const { rides } = day
  return (
    rides.length > 0 && !rides.some(completesScheduledWorkout) && plannedStillOpen(day, today).length === 0
  )
}
