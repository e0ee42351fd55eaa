import { expect, it } from 'vitest'
import { graphWindow } from './graph-window.ts'

const ramp = { kind: 'ramp', part: 'ramp' } as const
const coolDown = { kind: 'ramp', part: 'coolDown' } as const

it.each([
  ['the whole workout', { elapsed: 1750, total: 1800 }, false, 0, 1800],
  ['a part of it, to its end', { elapsed: 1750, total: 1800 }, true, 1200, 1800],
  ['all of a short one', { elapsed: 290, total: 300 }, true, 0, 300],
  [
    'the next steps of a ramp, beyond those planned',
    { elapsed: 1000, total: 1300, test: ramp },
    false,
    420,
    1620,
  ],
  ['what comes after a ramp, and no void', { elapsed: 1000, total: 1300, test: coolDown }, false, 100, 1300],
])('the graph shows %s', (_, snapshot, zoomed, from, to) => {
  expect(graphWindow(snapshot, { plannedSeconds: 1200 }, zoomed)).toEqual({ from, to })
})
