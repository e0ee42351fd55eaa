import { expect, it } from 'vitest'
import type { WeekSlot } from '../contract/records/athlete-records.ts'
import { fitsWeekSlot } from '../schedule/usual-week.ts'
import { testSlot } from '../testing/test-slot.ts'
import { slotFitLines, weekSummaryText } from './usual-week.ts'

it('the usual week reads as a sentence', () => {
  const cases: [WeekSlot[], number | undefined, string][] = [
    [[], undefined, 'Not set yet. Ormelo learns it from your rides, or you can fill it in here.'],
    [[testSlot(0, { kind: 'off' })], undefined, 'Every day you’ve set is a rest day.'],
    [[testSlot(0)], undefined, 'One ride a week.'],
    [
      [testSlot(0, { minutes: 60 }), testSlot(2, { minutes: 60 })],
      45,
      'Two rides a week, about 45 minutes after you wake, up to an hour.',
    ],
    [
      [
        testSlot(0, { minutes: 45 }),
        testSlot(2, { minutes: 45 }),
        testSlot(5, { minutes: 120 }),
        testSlot(6),
      ],
      undefined,
      'Four rides a week: Mondays and Wednesdays up to 45 minutes, Saturdays up to two hours, Sundays.',
    ],
  ]
  for (const [slots, offset, text] of cases) expect(weekSummaryText(slots, offset)).toBe(text)
})

it('a ride is weighed against the time of its day', () => {
  const words = (seconds: number, minutes?: WeekSlot['minutes']) =>
    slotFitLines(fitsWeekSlot(seconds, testSlot(1, minutes ? { minutes } : {})), 1)
  expect(words(3600, 45)).toEqual(['You normally have 45 min on Tuesday.'])
  expect(words(2700, 45)).toEqual(['Fits your Tuesday (45 min).'])
  expect(words(9000)).toEqual(['Fits your Tuesday.'])
})
