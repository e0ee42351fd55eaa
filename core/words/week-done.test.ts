import { expect, it } from 'vitest'
import { drawCalendar, drawnToday } from '../schedule/testing/drawn-calendar.ts'
import { weekDoneWords } from './week-done.ts'

it.each([
  ['two rides of their own before two planned ones', 'R R | e . e . .', '2 of 4 rides done · Load 82 of 202'],
  ['a ride that was missed', 'e E | . . . . .', '1 of 2 rides done · Load 41 of 101'],
  ['nothing left to ride', 'R E | . . . . .', '2 rides · Load 82'],
  ['one that was stopped early yesterday', '. s | e . e . .', '0 of 3 rides done · Load 41 of 161'],
  ['one that was stopped early today', '. . | s . e . .', '0 of 2 rides done · Load 41 of 161'],
  ['one that was stopped early and ridden after all', 'A . | . . . . .', '1 ride · Load 82'],
  ['nothing at all', '. . | . . . . .', undefined],
])('counts %s as the days of the week do', (_, drawing, words) => {
  const [{ rides }] = drawCalendar('| E') as [ReturnType<typeof drawCalendar>[number]]
  const stopped = rides.map((ride) => ({ ...ride, plannedSeconds: 9000 }))
  const drawn = drawing.replaceAll(/[ |]/g, '')
  const days = drawCalendar(drawing.replace('s', 'e').replace('A', 'E')).map((day, index) => {
    if (drawn[index] === 's') return { ...day, rides: stopped }
    return drawn[index] === 'A' ? { ...day, rides: [...stopped, ...day.rides] } : day
  })
  expect(weekDoneWords({ days }, drawnToday)).toBe(words)
})

it('tells no load of rides without power', () => {
  const days = drawCalendar('. E | . e . . .').map((day) => ({
    ...day,
    rides: day.rides.map((ride) => ({ ...ride, metrics: { ...ride.metrics, load: 0 } })),
  }))
  expect(weekDoneWords({ days }, drawnToday)).toBe('1 of 2 rides done')
})
