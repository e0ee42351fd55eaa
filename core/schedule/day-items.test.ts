import { expect, it } from 'vitest'
import type { CalendarWeekDay } from '../contract/records/schedule-views.ts'
import { testSlot } from '../testing/test-slot.ts'
import { dayItemLabel, dayTotals } from '../words/day-items.ts'
import { buildDayItems, type DayItem, plannedStillOpen, replaceCandidates, rideOfDay } from './day-items.ts'
import { drawCalendar, drawnToday } from './testing/drawn-calendar.ts'

const [yesterday, today] = drawCalendar('t | h') as [CalendarWeekDay, CalendarWeekDay]
const [{ rides: freeRides }] = drawCalendar('R |') as [CalendarWeekDay]
const [ride] = freeRides
const done = { ...today.planned[0]!, id: 'done', status: 'done', rideId: 'ridden' } as const
const ridden = { ...ride!, id: 'ridden', workoutName: 'Threshold', workoutId: done.workoutId! }

const look = (items: readonly DayItem[]) => items.map(({ key, kind, status }) => `${key} ${kind} ${status}`)

it('matches rides with what was planned, and says what became of the rest', () => {
  const both = { rides: [ridden, ride!], planned: [done, today.planned[0]!] }
  const items = buildDayItems(both, drawnToday)
  expect(look(items)).toEqual([
    'ridden ride ridden',
    `${ride!.id} ride ridden`,
    `${today.planned[0]!.id} planned planned`,
  ])
  // only the ride that counts for none yet may take the open one's place
  expect(items[2]).toMatchObject({ replaceWith: [{ id: ride!.id }] })
  const minute = { ...ride!, id: 'minute', metrics: { ...ride!.metrics, durationSeconds: 60 } }
  const withMinute = { ...both, rides: [minute, ...both.rides] }
  expect(replaceCandidates(withMinute, today.planned[0]!, drawnToday)).toEqual([ride])
  expect(items[1]).toMatchObject({ free: true, name: 'Free ride' })
  expect(items[1]).not.toHaveProperty('zone')

  // an easy ride may count for a hard one, and stays what it was
  const easy = { ...ridden, workoutName: 'Dusting', workoutId: 'wo_dusting' }
  expect(
    [ridden, easy].flatMap((each) => buildDayItems({ rides: [each], planned: [done] }, drawnToday)),
  ).toMatchObject([
    { name: 'Threshold', zone: 4, planned: done },
    { name: 'Dusting', zone: 2, planned: done },
  ])

  const statusOn = (day: CalendarWeekDay) => buildDayItems(day, drawnToday).at(-1)?.status
  const skipped = { ...yesterday.planned[0]!, status: 'skipped' as const }
  expect(statusOn(yesterday)).toBe('missed')
  expect(statusOn({ ...yesterday, rides: [ride!] })).toBe('rodeOther')
  expect(statusOn({ ...yesterday, rides: [ride!], planned: [skipped] })).toBe('skipped')
  expect(plannedStillOpen({ ...yesterday, rides: [ride!] }, drawnToday)).toEqual([])

  const begun = { ...ridden, scheduledWorkoutId: yesterday.planned[0]!.id }
  for (const endedEarly of [true, false]) {
    const items = buildDayItems({ ...yesterday, rides: [{ ...begun, endedEarly }] }, drawnToday)
    expect(look(items)).toEqual(['ridden ride cutShort'])
  }
  // one of the rider's own, skipped to its end
  expect(statusOn({ ...yesterday, planned: [], rides: [{ ...ridden, plannedSeconds: 10_000 }] })).toBe(
    'cutShort',
  )
})

it('knows a day by the ride that did its planned one, and any other by its longest', () => {
  const long = { ...ride!, metrics: { ...ride!.metrics, durationSeconds: 7200 } }
  expect(rideOfDay({ rides: [long, ridden, ride!], planned: [done] })).toBe(ridden)
  expect(rideOfDay({ rides: [ride!, long, ridden], planned: [] })).toBe(long)
})

it('marks a ride that is too long for its day, but not one of the past', () => {
  const slots = [1, 2].map((weekday) => testSlot(weekday, { minutes: 30 }))
  const [item] = buildDayItems(today, drawnToday, slots)
  expect(item && dayItemLabel(item)).toBe('Threshold, planned, longer than your scheduled 30 min')
  expect(buildDayItems(yesterday, drawnToday, slots)[0]).not.toHaveProperty('tooLongFor')
})

it('adds up what was ridden of a day', () => {
  const hour = { seconds: 3600, load: 50 }
  const nothing = { seconds: 0, load: 0 }
  expect(dayTotals({ ridden: nothing, planned: nothing })).toBeUndefined()
  expect(dayTotals({ ridden: hour, planned: nothing })).toEqual({
    kind: 'ridden',
    text: '1:00 ridden · Load 50',
  })
  expect(dayTotals({ ridden: hour, planned: hour })).toEqual({
    ...{ kind: 'doneOfPlanned', done: '1:00 of 2:00 ridden', load: 'Load 50 of 100', fraction: 0.5 },
  })
})
