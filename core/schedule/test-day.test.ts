import { expect, it } from 'vitest'
import type { ScheduledWorkout } from '../contract/records/calendar-records.ts'
import { zoneIdOf } from '../workouts/catalog-zones.ts'
import { pickTestDay } from './test-day.ts'

const ride = (date: string, minutes: number, zone = 'Threshold', fields: Partial<ScheduledWorkout> = {}) => ({
  date: `2026-10-${date}`,
  position: 0,
  status: 'planned' as const,
  activity: 'cycling' as const,
  durationSeconds: minutes * 60,
  zoneId: zoneIdOf(zone),
  ...fields,
})

it('a test takes a short ride after an easy or free day, or the nearest to that', () => {
  const cases: [string, ReturnType<typeof ride>[], string | undefined][] = [
    ['short and rested', [ride('05', 90), ride('06', 45), ride('07', 60, 'Endurance'), ride('08', 60)], '08'],
    ['rested but long', [ride('05', 90), ride('06', 45)], '05'],
    [
      'skipped counts as rest',
      [ride('04', 60, 'Tempo', { status: 'skipped' }), ride('05', 90), ride('06', 90), ride('07', 45)],
      '05',
    ],
    ['nothing left', [ride('04', 60)], undefined],
  ]
  for (const [name, rows, day] of cases)
    expect(pickTestDay(rows, '2026-10-05')?.date.slice(8), name).toBe(day)
})
