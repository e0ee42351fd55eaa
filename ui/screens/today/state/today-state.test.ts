import { expect, it } from 'vitest'
import { mondayOf } from '#core/base/days.ts'
import type { CalendarBreak } from '#core/contract/records/calendar-records.ts'
import type { CalendarWeekDay } from '#core/contract/records/schedule-views.ts'
import { drawCalendar, drawnToday } from '#core/schedule/testing/drawn-calendar.ts'
import { todayState } from './today-state.ts'

const nothing = { seconds: 0, load: 0 }

function stateOf(days: readonly CalendarWeekDay[], hasRidden = true) {
  const week = { start: mondayOf(drawnToday), days, planWeeks: [], ridden: nothing, planned: nothing }
  const lastRide = hasRidden ? drawCalendar('R |')[0]?.rides[0] : undefined
  return todayState({ today: drawnToday, weeks: [week], lastRide })
}

it('tells what the day is about', () => {
  expect(stateOf(drawCalendar('. | t . e')).kind).toBe('planned')
  expect(stateOf(drawCalendar('. | . t')).kind).toBe('next')
  const [before, dayOff, ...after] = drawCalendar('. | . t')
  const planBreak = { id: 'brk_1' } as CalendarBreak
  expect(stateOf([before!, { ...dayOff!, planBreak }, ...after]).kind).toBe('nothing')
  expect(stateOf([before!, { ...dayOff!, isEvent: true }, ...after]).kind).toBe('nothing')
  expect(stateOf(drawCalendar('. | . . t'))).toMatchObject({ kind: 'nothing', next: { name: 'Tempo' } })
  expect(stateOf(drawCalendar('. | . . t'), false).kind).toBe('setup')
  expect(stateOf(drawCalendar('. | R . t'))).toMatchObject({ kind: 'done', next: { name: 'Tempo' } })
})

it('takes a long ride for the day although another was planned, and a short one not', () => {
  const [day] = drawCalendar('| t') as [CalendarWeekDay]
  const [{ rides }] = drawCalendar('| R') as [CalendarWeekDay]
  const ride = rides[0]!
  const after = (durationSeconds: number) =>
    stateOf([{ ...day, rides: [{ ...ride, metrics: { ...ride.metrics, durationSeconds } }] }])
  expect(after(2699).kind).toBe('planned')
  expect(after(2700)).toMatchObject({
    kind: 'done',
    open: { name: 'Tempo' },
    replaceWith: [{ id: ride.id }],
  })
})
