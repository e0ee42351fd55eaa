import { addDays, type Day, daysBetween } from '../../base/days.ts'
import type { PlanSchedule } from '../../contract/calendar-records.ts'
import { scheduleEndDate, scheduleSegments } from '../schedule-layout.ts'
import { layOutAgain, type PlanCalendar } from './plan-calendar.ts'
import { replaceSkip } from './schedule-skips.ts'

/**
 * A plan that the one before it would run into starts whole weeks later, and comes back as soon as there is
 * room. Its first layout keeps the day it was to start on and steps over the wait.
 */
export function withPlansWaiting(calendar: PlanCalendar, today: Day): PlanCalendar {
  let lastDay = today
  let laidOut = calendar
  for (const known of calendar.schedules) {
    const start = known.startDate > today ? startAfter(plannedStart(known), lastDay) : known.startDate
    const schedule = start === known.startDate ? known : startingOn(known, start)
    if (schedule !== known) laidOut = layOutAgain(laidOut, schedule, 0, today)
    const end = scheduleEndDate(schedule)
    if (end > lastDay) lastDay = end
  }
  return laidOut
}

function plannedStart(schedule: PlanSchedule): Day {
  const { from } = scheduleSegments(schedule)[0]!
  return from < schedule.startDate ? from : schedule.startDate
}

function startAfter(planned: Day, day: Day): Day {
  return planned > day ? planned : addDays(planned, 7 * Math.ceil((daysBetween(planned, day) + 1) / 7))
}

function startingOn(schedule: PlanSchedule, startDate: Day): PlanSchedule {
  const planned = plannedStart(schedule)
  const waitFor = (start: Day) => ({ from: planned, to: addDays(start, -1) })
  const [first, ...later] = scheduleSegments(replaceSkip(schedule, waitFor(schedule.startDate), undefined))
  const skips = [...(startDate > planned ? [waitFor(startDate)] : []), ...(first!.skips ?? [])]
  const days = daysBetween(schedule.startDate, startDate)
  return {
    ...schedule,
    startDate,
    segments: [
      { ...first!, from: planned, ...(skips.length ? { skips } : {}) },
      ...later.map((segment) => ({ ...segment, from: addDays(segment.from, days) })),
    ],
  }
}
