import { expect, it } from 'vitest'
import { readNumber } from './read-number.ts'

it('reads what a rider types as a number, and an empty box only where it may be empty', () => {
  const typed = [' 12 ', '1e2', '12abc', 'Infinity', ' ']
  const no = { ok: false }
  expect(typed.map((text) => readNumber(text, false))).toEqual([
    { ok: true, value: 12 },
    { ok: true, value: 100 },
    no,
    no,
    no,
  ])
  expect(['72,5', '1,250'].map((text) => readNumber(text, false))).toEqual([{ ok: true, value: 72.5 }, no])
  expect(readNumber(' ', true)).toEqual({ ok: true, value: undefined })
})
