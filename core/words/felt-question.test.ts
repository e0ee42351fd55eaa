/*
 * Pins the exact sentences of the felt question and of the line that follows an answer. Both tests
 * share one card, whose single change replaces a threshold ride on 8 October with a tempo ride,
 * seen from 7 October. Variants are spread from that card, so a change to it shows up in several
 * expectations.
 */
import { expect, it } from 'vitest'
import type { FeltCard } from '../schedule/felt/felt-card.ts'
import type { RideBrief } from '../schedule/planned-wish.ts'
import { feltQuestion, feltResultWords } from './felt-question.ts'

const today = '2026-10-07'
const ride = {
  rideId: 'ride_1',
  startedAt: '2026-10-06T08:00:00.000Z',
  date: '2026-10-06',
  name: 'Over',
  effort: 0.9,
}
const threshold: RideBrief = { name: 'Over', zone: 4, minutes: 60 }
const pick = { name: 'Steady tempo', zone: 3, minutes: 60, workoutId: 'wo_1' } as const
/**
 * The same ride stands in four times because only the number of rides reaches the lead: `harder` 3
 * out of 4 gives `Three of your last four`.
 */
const card = {
  kind: 'easier',
  changes: [{ date: '2026-10-08', rule: 'F2', before: threshold, pick }],
  rides: [ride, ride, ride, ride],
  harder: 3,
  easier: 0,
} satisfies FeltCard

it('asks what the feel of the last rides leads to', () => {
  expect(feltQuestion(card, today)).toEqual({
    lead: 'Three of your last four rides felt harder than Ormelo expected.',
    question: 'Tempo tomorrow instead of threshold?',
    answers: [
      { answer: 'yes', label: 'Yes, tempo' },
      { answer: 'no', label: 'No, threshold' },
    ],
  })
  // Zones 6 and 5 are both called intervals, so the swap has to say `easier intervals` to differ
  // from the plan.
  const intervals: FeltCard = {
    ...card,
    changes: [{ date: today, rule: 'F2', before: { ...threshold, zone: 6 }, pick: { ...pick, zone: 5 } }],
  }
  const { question, answers } = feltQuestion(intervals, today)
  expect([question, ...answers.map(({ label }) => label)]).toEqual([
    'Easier intervals today instead of intervals?',
    'Yes, easier intervals',
    'No, intervals',
  ])
  // Without a `targetScale` the change counts as unscaled, hence 100%.
  const scaled: FeltCard = {
    ...card,
    kind: 'scale',
    changes: [{ date: today, rule: 'F1', before: threshold }],
  }
  expect(feltQuestion(scaled, today).question).toBe('Ride today’s threshold ride at 100% of target power?')
})

// The number of dates picks the wording: none means no change, one names the day, and two already
// speak of the whole week.
it.each([
  [{ kind: 'easier', dates: [] }, 'Nothing changes.'],
  [
    { kind: 'easier', dates: ['2026-10-08'] },
    'Tomorrow’s threshold ride is now Steady tempo, tempo for 60 minutes.',
  ],
  [
    { kind: 'easier', dates: ['2026-10-08', '2026-10-09'] },
    'Your rides for the next seven days are easy, an hour at most.',
  ],
  [{ kind: 'scaled', dates: [today], pct: 97 }, 'Today’s ride is at 97% of target power.'],
  [{ kind: 'scaled', dates: ['2027-01-04'], pct: 95 }, 'Monday 4 January’s ride is at 95% of target power.'],
  [{ kind: 'test', date: '2026-10-13' }, 'On Tuesday: a ramp test in place of Over.'],
  [{ kind: 'asked_ftp' }, undefined],
] as const)('tells what an answer did: %j', (result, expected) => {
  // The card matters to the easier and test results, which take the planned ride from its changes;
  // `Over` comes from there.
  expect(feltResultWords(result, today, card)).toBe(expected)
})
