import { expect, it } from 'vitest'
import { addDays } from '#core/base/days.ts'
import { newRiderLead } from './new-rider-lead.ts'

const today = '2026-10-07'
const saidDaysAgo = (days: number) => `${addDays(today, -days)}T10:00:00.000Z`

/** Two rides of 45 minutes in each of so many weeks, the last one a week or more ago. */
function riddenFor(weeks: number, weeksAgo = 1) {
  const ride = { outdoor: false, ftpWatts: 150, weightedPowerWatts: 95, load: 30, durationSeconds: 2700 }
  return Array.from({ length: weeks * 2 }, (_, index) => {
    const localDate = addDays(today, -7 * weeksAgo - 7 * Math.floor(index / 2) - (index % 2))
    return { ...ride, localDate, startedAt: `${localDate}T10:00:00.000Z` }
  })
}

it('begins easily with who is new or was away, until they have ridden for some weeks', () => {
  const answers = [
    ['never', 'warm_up', 'new'],
    ['years', 'warm_up', 'inactive'],
    ['months', 're_entry', 'break'],
    ['weeks', 're_entry', 'break'],
  ] as const
  for (const [lastRegular, kind, because] of answers) {
    const newRider = { lastRegular, hoursNow: 'under_1' } as const
    const leadAfter = (days: number, rides = riddenFor(0)) =>
      newRiderLead({ newRider, doorAt: saidDaysAgo(days) }, rides, today)
    expect(leadAfter(0)).toEqual({ kind, because })
    expect(leadAfter(13, riddenFor(2))).toEqual({ kind, because })
    expect(leadAfter(180, riddenFor(20))).toBeUndefined()
    // what was ridden before they said so, or long ago, makes nobody used to it
    expect(leadAfter(20, riddenFor(8, 4))).toEqual({ kind, because })
    expect(leadAfter(180, riddenFor(4, 8))).toEqual({ kind, because })
  }
  expect(newRiderLead({ doorAt: saidDaysAgo(0) }, [], today)).toBeUndefined()
})
