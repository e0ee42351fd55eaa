import { formatDayMonth, formatRelativeDay, formatShortDate, shortDateParts } from '../base/day-words.ts'
import { type Day, daysBetween } from '../base/days.ts'
import type { EventKind, GoalKind, GoalMetric } from '../contract/records/goal-records.ts'
import { defaultPowerSeconds } from '../training/goals/goal-input.ts'
import { countNoun } from './numbers.ts'

/** What the words need of a goal: of one that is stored, or one that is still being entered. */
export interface WordedGoal {
  readonly kind: GoalKind
  readonly name?: string | undefined
  readonly eventKind?: EventKind | undefined
  readonly date?: Day | undefined
  readonly metric?: GoalMetric | undefined
  readonly targetValue?: number | undefined
  readonly targetDurations?: readonly number[] | undefined
  readonly durationSeconds?: number | undefined
  readonly backstopDate?: Day | undefined
  readonly endWeeks?: number | undefined
  readonly hours?: number | undefined
  readonly year?: number | undefined
}

export const eventKindWords: Readonly<Record<EventKind, string>> = {
  fondo: 'Fondo',
  gravel: 'Gravel',
  group_ride: 'Long group ride',
  crit: 'Crit',
  time_trial: 'Time trial',
  hill_climb: 'Hill climb',
  indoor_race: 'Indoor race',
  other: 'Event',
}

const farOffDays = 300
const defaultEndWeeks = 12

/** `Gran Fondo, 14 Jun 2027`, `FTP to 280 W` */
export function describeGoal(goal: WordedGoal, today: Day): string {
  switch (goal.kind) {
    case 'event': {
      const name = goal.name ?? (goal.eventKind ? eventKindWords[goal.eventKind] : 'Your event')
      return goal.date ? `${name}, ${formatGoalDate(goal.date, today)}` : name
    }
    case 'number': {
      const name = goal.metric === 'ftp' ? 'FTP' : `${powerMinutes(goal)}-minute power`
      return goal.targetValue === undefined ? name : `${name} to ${goal.targetValue} W`
    }
    case 'fitness':
      return 'Fitness'
    case 'comeback':
      return 'Back from a break'
    case 'capability':
      return goal.name ?? 'What you want to be able to do'
    case 'yearly_hours': {
      const year = goal.year ?? goal.date?.slice(0, 4) ?? ''
      return `${goal.hours ?? goal.targetValue ?? '?'} hours in ${year}`.trim()
    }
    case 'plan':
      return 'Your plan'
  }
}

/** When the goal is over, ready for a sentence. */
export function describeGoalEnd(goal: WordedGoal, today: Day): string {
  const until = (day: Day) => formatRelativeDay(day, today)
  switch (goal.kind) {
    case 'event':
      return 'afterwards, Ormelo asks how it went'
    case 'number': {
      const target = `${goal.targetValue ?? '?'} W`
      const reached =
        goal.metric === 'ftp' ? `until your FTP reaches ${target}` : `until that power reaches ${target}`
      return goal.backstopDate ? `${reached}, or ${until(goal.backstopDate)}` : reached
    }
    case 'fitness':
    case 'capability':
      return `after ${goal.endWeeks ?? defaultEndWeeks} weeks of riding, Ormelo asks how it went`
    case 'comeback':
      return 'until your first test, about 3 weeks away'
    case 'yearly_hours':
      return goal.date ? `until ${until(goal.date)}` : 'until the year ends'
    case 'plan':
      return goal.date ? `until ${until(goal.date)}` : 'until the plan ends'
  }
}

/** A short date, with its whole year when it is far off. */
export function formatGoalDate(day: Day, today: Day): string {
  if (daysBetween(today, day) <= farOffDays) return formatShortDate(day, today)
  const short = shortDateParts(day, today).year ? formatDayMonth(day) : formatShortDate(day, today)
  return `${short} ${day.slice(0, 4)}`
}

export function daysAwayWords(day: Day, today: Day): string {
  const days = daysBetween(today, day)
  return days < 14 ? `${countNoun(days, 'day', 'days')} away` : `${Math.round(days / 7)} weeks away`
}

function powerMinutes({ durationSeconds, targetDurations }: WordedGoal): number {
  return Math.round((durationSeconds ?? targetDurations?.[0] ?? defaultPowerSeconds) / 60)
}
