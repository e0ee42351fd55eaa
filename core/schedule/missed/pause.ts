import { addDays, type Day, localDateOf } from '../../base/days.ts'
import type { CalendarBreak, PlanSchedule } from '../../contract/records/calendar-records.ts'
import type { PlanChange } from '../../contract/records/goal-records.ts'
import { coversDay } from '../calendar/plan-calendar.ts'
import { replaceSkip } from '../calendar/schedule-skips.ts'
import type { MissedStatus } from './missed-proposal.ts'

/** The days off that stand for a rider who can't ride, by their rule. */
export const pauses = {
  ill: { name: 'Off sick', rule: 'I2' },
  injured: { name: 'Injured', rule: 'J1' },
} as const

export function isPause({ name }: Pick<CalendarBreak, 'name'>): boolean {
  return name === pauses.ill.name || name === pauses.injured.name
}

/** The days off that a new plan is laid around: nobody knows yet when a pause ends, and it may be tomorrow. */
export function withoutPauses(breaks: readonly CalendarBreak[], today: Day): readonly CalendarBreak[] {
  return breaks.filter((daysOff) => !isRunningPause(daysOff, today))
}

/** Days off to come may have the name of a pause, and have the end that the rider gave them. */
export function isRunningPause(daysOff: CalendarBreak, today: Day): boolean {
  return isPause(daysOff) && coversDay(daysOff, today)
}

/** Where a plan lies if the rider is back at once. */
export function withoutPauseSkips(
  schedule: PlanSchedule,
  breaks: readonly CalendarBreak[],
  today: Day,
): PlanSchedule {
  const pauses = breaks.filter((daysOff) => isRunningPause(daysOff, today))
  return pauses.reduce((laidOut, { start: from, end }) => {
    const passed = from < today ? { from, to: addDays(today, -1) } : undefined
    return replaceSkip(laidOut, { from, to: end }, passed)
  }, schedule)
}

export function pauseOn(
  breaks: readonly CalendarBreak[],
  reason: keyof typeof pauses,
  day: Day,
): CalendarBreak | undefined {
  return breaks.find((daysOff) => daysOff.name === pauses[reason].name && coversDay(daysOff, day))
}

/** Whether the plan waits for the rider. */
export function pausedStatus(
  breaks: readonly CalendarBreak[],
  made: readonly PlanChange[],
  today: Day,
): MissedStatus['paused'] {
  const sick = pauseOn(breaks, 'ill', today)
  if (sick) {
    return { reason: 'ill', since: sick.start, undoable: sickPauseOf(made, today) !== undefined }
  }
  const injured = pauseOn(breaks, 'injured', today)
  return injured && { reason: 'injured', since: injured.start, undoable: false }
}

/** The change that made today's sick pause. It can be taken back on that day only. */
export function sickPauseOf(made: readonly PlanChange[], today: Day): PlanChange | undefined {
  return made.findLast(
    ({ rule, undoneAt, madeAt }) => rule === pauses.ill.rule && !undoneAt && localDateOf(madeAt) === today,
  )
}
