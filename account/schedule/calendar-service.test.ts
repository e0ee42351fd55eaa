import { expect, it } from 'vitest'
import { openTestCalendar } from '../testing/test-calendar.ts'

it('shows whole weeks with their rides, plans, days off and totals', async () => {
  const { schedule, calendar, start, rowNamed, ride, saveRide, goTo } = await openTestCalendar('2026-10-07')
  await start('pln_1', '2026-10-07')
  await schedule.insertBreak({ name: 'Trip', start: '2026-10-28', end: '2026-10-29', mode: 'remove' })
  await ride('1a')
  await schedule.move((await rowNamed('1c')).id, '2026-10-13')
  goTo('2026-10-14')
  await saveRide('ride_other', '2026-10-10')

  const weeks = await calendar.weeks({ from: '2026-10-07', to: '2026-11-01' })
  expect(weeks.map(({ start: monday }) => monday.slice(5))).toEqual(['10-05', '10-12', '10-19', '10-26'])
  expect(
    weeks.flatMap(({ planWeeks }) => planWeeks.map((week) => [week.weekNumber, week.isRecovery])),
  ).toEqual([
    [1, false],
    [2, false],
    [3, true],
    [4, false],
  ])
  expect(weeks[0]).toMatchObject({
    planWeeks: [{ startedOn: '2026-10-07', endedEarly: false, state: 'running' }],
    // the ride of Saturday's day was another one
    planned: { seconds: 0 },
    ridden: { seconds: 120 },
  })
  const [monday, tuesday, wednesday] = weeks[1]!.days
  expect(monday).toMatchObject({ planned: [], plan: { isStart: false, state: 'running' } })
  expect(tuesday).toMatchObject({
    planned: [{ name: '1c' }],
    movedFrom: { [tuesday!.planned[0]!.id]: '2026-10-12' },
  })
  expect(wednesday).toMatchObject({
    planned: [{ name: '2a' }],
    planWeekStart: { weekNumber: 2 },
    movedFrom: {},
  })
  expect(weeks[3]!.days[2]).toMatchObject({ planned: [], planBreak: { name: 'Trip' } })
})
