import { formatShortDate } from '#core/base/day-words.ts'
import type { Day } from '#core/base/days.ts'
import type { EventKind, GoalMetric } from '#core/contract/records/goal-records.ts'
import { formatShortDuration } from '#core/words/durations.ts'
import type { WordedGoal } from '#core/words/goals.ts'
import type { GoalMarker } from '../plan/plan-weeks.ts'

const eventWords: Readonly<Record<EventKind, string>> = {
  fondo: 'Fondo',
  gravel: 'Gravel race',
  group_ride: 'Group ride',
  crit: 'Crit',
  time_trial: 'Time trial',
  hill_climb: 'Hill climb',
  indoor_race: 'Indoor race',
  other: 'Your event',
}

/** The goal as a title. A goal that is only to follow a plan has none beside the plan's own name. */
export function goalWords(goal: WordedGoal, today: Day): string | undefined {
  switch (goal.kind) {
    case 'event': {
      const name = goal.name ?? (goal.eventKind ? eventWords[goal.eventKind] : 'Your event')
      return goal.date ? `${name}, ${formatShortDate(goal.date, today)}` : name
    }
    case 'number':
      return numberWords(goal.metric, goal)
    case 'fitness':
      return 'Fitness'
    case 'comeback':
      return 'Back from a break'
    default:
      return undefined
  }
}

/** The goal as the weeks of a plan mark it, when it has a day. */
export function goalMarkerOf(goal: WordedGoal | undefined, today: Day): GoalMarker | undefined {
  const words = goal && goalWords(goal, today)
  return words && goal.date ? { date: goal.date, words } : undefined
}

function numberWords(metric: GoalMetric | undefined, goal: WordedGoal): string {
  const target = goal.targetValue === undefined ? '' : String(Math.round(goal.targetValue))
  if (metric === 'ftp') return target ? `FTP ${target} W` : 'FTP'
  if (metric !== 'power') return goal.name ?? 'A climb, faster'
  const [seconds] = goal.targetDurations ?? []
  const power = target ? `${target} W` : 'Power'
  return seconds === undefined ? power : `${power} for ${formatShortDuration(seconds)}`
}
