/*
 * Words for a rider whose longest ride falls short of what their event asks. `longRideCheck` makes
 * the judgement and gives the figures; the code here only picks the phrases, and returns nothing
 * when there is no gap to tell of.
 */
import type { EventHours } from '../contract/records/goal-records.ts'
import { longRideCheck } from '../training/goals/long-ride.ts'
import { countNoun } from './numbers.ts'

export interface EventReachWords {
  readonly eventWords: string
  readonly hoursWords: string
  readonly middleWords: string
  readonly needWords: string
}

const bands: Readonly<Record<EventHours, Pick<EventReachWords, 'eventWords' | 'hoursWords'>>> = {
  under_3: { eventWords: 'an event under 3 hours', hoursWords: 'under 3 hours' },
  '3_5': { eventWords: 'a 3 to 5 hour event', hoursWords: '3 to 5 hours' },
  '5_7': { eventWords: 'a 5 to 7 hour event', hoursWords: '5 to 7 hours' },
  longer: { eventWords: 'an event over 7 hours', hoursWords: 'over 7 hours' },
}

/** What there is to say when the rider's longest ride is short for their event. */
export function eventReachWords(
  eventHours: EventHours | undefined,
  longestMinutes: number,
): EventReachWords | undefined {
  // Written as a negated comparison so that NaN is turned away along with zero and negative
  // lengths.
  if (!eventHours || !(longestMinutes > 0)) return undefined
  const { short, middleHours, needMinutes } = longRideCheck(eventHours, longestMinutes)
  if (!short) return undefined
  // Whole hours read as hours, anything else stays in minutes: 180 gives a count of 3 hours, 150
  // gives `150 minutes`.
  return {
    ...bands[eventHours],
    middleWords: countNoun(middleHours, 'hour', 'hours'),
    needWords:
      needMinutes % 60 === 0 ? countNoun(needMinutes / 60, 'hour', 'hours') : `${needMinutes} minutes`,
  }
}
