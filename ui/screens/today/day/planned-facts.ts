import type { ScheduledWorkout } from '#core/contract/records/calendar-records.ts'
import { formatShortDuration } from '#core/words/durations.ts'
import { effortWord, formatEffort } from '#core/words/efforts.ts'

interface RideFact {
  readonly label: string
  readonly value: string
}

export function plannedFacts(row: ScheduledWorkout, withLoad: boolean): RideFact[] {
  const { durationSeconds = 0, load = 0, effort = 0 } = row
  return [
    ...(durationSeconds > 0 ? [{ label: 'Time', value: formatShortDuration(durationSeconds) }] : []),
    ...(withLoad && load > 0 ? [{ label: 'Load', value: String(Math.round(load)) }] : []),
    // the calendar keeps it in percent
    ...effortFact(effort / 100),
  ]
}

export function effortFact(effort: number): RideFact[] {
  return effort > 0 ? [{ label: `Effort, ${effortWord(effort)}`, value: formatEffort(effort) }] : []
}
