import { expect, it } from 'vitest'
import { type EventInWeek, weeksInTime } from './weeks-in-time.ts'

it.each<{ of: number; count: number; event?: EventInWeek; order: string }>([
  // as many weeks as there is time for, then those that nobody rides
  { of: 8, count: 7, order: '1 2 3 R4 5 6 R8 · 7' },
  { of: 8, count: 6, order: '1 2 R4 3 5 R8 · 6 7' },
  { of: 8, count: 5, order: '1 2 3 5 R4 · R8 6 7' },
  { of: 8, count: 3, order: '1 2 R4 · R8 3 5 6 7' },
  { of: 12, count: 10, order: '1 2 R4 3 5 6 R8 7 9 R12 · 10 11' },
  { of: 8, count: 2, order: '1 2 · R4 R8 3 5 6 7' },
  { of: 8, count: 2, event: 'late', order: '1 R4 · R8 2 3 5 6 7' },
  { of: 8, count: 5, event: 'early', order: '1 2 3 R4 R8 · 5 6 7' },
  { of: 8, count: 7, event: 'early', order: '1 2 R4 3 5 R8 6 · 7' },
  { of: 8, count: 8, order: '1 2 3 R4 5 6 7 R8 ·' },
  // a plan that ends in a taper
  { of: 7, count: 7, order: '1 2 3 R4 5 6 7 ·' },
])('ends $count weeks of $of with an easy one', ({ of, count, event, order }) => {
  const weeks = Array.from({ length: of }, (_, index) => ({
    number: index + 1,
    isRecovery: index % 4 === 3,
  }))
  const names = weeksInTime(weeks, count, event).map(
    ({ number, isRecovery }) => `${isRecovery ? 'R' : ''}${number}`,
  )
  expect(names.toSpliced(count, 0, '·').join(' ')).toBe(order)
})
