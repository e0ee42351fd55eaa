import { formatShortDate } from '#core/base/day-words.ts'
import { type Day, type Instant, localDateOf } from '#core/base/days.ts'
import type { PlanSchedule } from '#core/contract/records/calendar-records.ts'
import type { RiderNumbers } from '#core/contract/settings/rider-numbers.ts'
import { isOnCalendar } from '#core/schedule/calendar/active-schedule.ts'
import { scheduleEndDate } from '#core/schedule/schedule-layout.ts'
import type { WattsRange } from '#core/training/ftp/history-estimate.ts'
import { countNoun } from '#core/words/numbers.ts'
import { waitsForRider } from '#core/words/plans.ts'
import { wattRangeWords } from '#core/words/watts.ts'

export interface LoopStation {
  readonly name: 'Measure' | 'Plan' | 'Ride' | 'Listen' | 'Adjust' | 'Show'
  readonly detail: string
  /** Where the rider stands. */
  readonly isHere: boolean
}

interface RiderFacts {
  readonly athlete: Pick<RiderNumbers, 'ftpWatts' | 'ftpSetAt'>
  /** What the rides say about the FTP. */
  readonly ftpRange: Pick<WattsRange, 'low' | 'high'> | undefined
  readonly plan: PlanSchedule | undefined
  /** The plan waits for a rider who is ill or injured. */
  readonly isPaused?: boolean
  /** When the rider answered a question, newest first. */
  readonly answeredAt: readonly Instant[]
  readonly today: Day
}

/** How Ormelo goes on with a rider, round after round, in that rider's own numbers. */
export function loopStations({
  athlete,
  ftpRange,
  plan,
  isPaused = false,
  answeredAt,
  today,
}: RiderFacts): readonly LoopStation[] {
  const dateOf = (at: Instant) => formatShortDate(localDateOf(at), today)
  const { ftpWatts, ftpSetAt } = athlete
  const measured = ftpRange ? `FTP ${wattRangeWords(ftpRange.low, ftpRange.high)}` : 'your FTP, not set yet'
  const hasPlan = plan !== undefined && isOnCalendar(plan, today)
  const [lastAnswer] = answeredAt
  const details: Readonly<Record<LoopStation['name'], string>> = {
    Measure: ftpSetAt ? `FTP ${ftpWatts} W, set ${dateOf(ftpSetAt)}` : measured,
    Plan: hasPlan ? planWords(plan, isPaused, today) : 'no plan yet',
    Ride: hasPlan ? 'the next planned ride' : 'any ride',
    Listen: 'how each ride felt',
    Adjust: lastAnswer
      ? `${countNoun(answeredAt.length, 'answer', 'answers')}, the last ${dateOf(lastAnswer)}`
      : 'when Ormelo suggests',
    Show: 'what changed, after a test',
  }
  const ridesOrPlans = hasPlan ? 'Ride' : 'Plan'
  const here = ftpSetAt || ftpRange ? ridesOrPlans : 'Measure'
  return (Object.keys(details) as LoopStation['name'][]).map((name) => ({
    name,
    detail: details[name],
    isHere: name === here,
  }))
}

function planWords(plan: PlanSchedule, isPaused: boolean, today: Day): string {
  if (isPaused) return `your plan ${waitsForRider}`
  return `your plan, to ${formatShortDate(scheduleEndDate(plan), today)}`
}
