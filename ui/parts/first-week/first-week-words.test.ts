import { expect, it } from 'vitest'
import { zoneIdOf } from '#core/workouts/catalog-zones.ts'
import { firstWeekDays } from './first-week-words.ts'

it('writes a first week with its days of rest in one line', () => {
  const ride = (date: string, name: string, more = {}) => ({
    ...{ date, name, minutes: 75, zoneId: zoneIdOf('Tempo'), watts: 160 },
    ...more,
  })
  const rides = [
    ride('2026-01-05', 'Today'),
    ride('2026-01-09', 'Towpath'),
    ride('2026-01-11', 'Ramp', { rampTest: true }),
  ]
  const rows = firstWeekDays({ rides, end: '2026-01-11' }, '2026-01-05')
  expect(rows.map(({ when, ride: { words } = { words: 'Rest' }, state }) => [when, words, state])).toEqual([
    ['Today', '1 h 15 tempo', '160\u00a0W'],
    ['Tue, Wed, Thu', 'Rest', undefined],
    ['Fri 9', '1 h 15 tempo', '160\u00a0W'],
    ['Sat', 'Rest', undefined],
    ['Sun 11', 'Ramp test', undefined],
  ])
  const ridden = { id: 'ride_1', name: 'Light Dusting', minutes: 20, test: false }
  expect(firstWeekDays({ rides, ridden, end: '2026-01-05' }, '2026-01-05')).toMatchObject([
    { when: 'Today', ride: { words: '20 min steady', name: 'Light Dusting', zone: 2 }, state: '✓ Ridden' },
  ])
})
