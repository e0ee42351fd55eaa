import { expect, it } from 'vitest'
import { observable } from './observable-value.ts'
import { isSameData, setChanged } from './same-data.ts'

it('data that says the same is the same', () => {
  const cases: [unknown, unknown, boolean][] = [
    [{ a: [1, { b: null }] }, { a: [1, { b: null }] }, true],
    [{ a: 1, b: undefined }, { a: 1 }, true],
    [{ a: 1 }, { a: 1, b: 2 }, false],
    [[1, 2], [1], false],
    [[], {}, false],
    [null, {}, false],
    [Number.NaN, Number.NaN, true],
  ]
  for (const [a, b, isSame] of cases) expect([isSameData(a, b), isSameData(b, a)]).toEqual([isSame, isSame])
})

it('a cell keeps its value until it is told something new', () => {
  const first = { days: [1] }
  const cell = observable(first)
  setChanged(cell, { days: [1] })
  expect(cell.get()).toBe(first)
  setChanged(cell, { days: [2] })
  expect(cell.get()).toEqual({ days: [2] })
})
