import { expect, it } from 'vitest'
import { addDays, daysBetween, localMidnightIso, mondayOf, parseDay, weekdayOf } from './days.ts'
import { createEmitter } from './emitter.ts'
import { entityPrefixes, idFromKey, isEntityId, newId } from './ids.ts'
import { observable } from './observable-value.ts'
import { serialQueue } from './serial-queue.ts'
import { watchedQueues } from './watched-queues.ts'

const zeros = new Uint8Array(11)

it('ids carry their time in base 62 and sort by it', () => {
  expect(new Set(Object.values(entityPrefixes)).size).toBe(60)
  const cases: [number, string][] = [
    [0, '000000000'],
    [-5, '000000000'],
    [1.9, '000000001'],
    [Date.UTC(2026, 9, 7, 10), '00VXMADCq'],
    [62 ** 9, '000000000'],
  ]
  for (const [time, text] of cases) expect(newId('ride', time, zeros)).toBe(`ride_${text}00000000000`)
  expect(newId('ride', 0, Uint8Array.of(62, 124, 61, 123, 255, 0, 0, 0, 0, 0, 0)).slice(-11)).toBe(
    '00zz7000000',
  )
  expect(() => newId('ride', 0, new Uint8Array(10))).toThrow('newId needs 11 random bytes')
})

it('an id is known by its kind, and a key gives the same id everywhere', async () => {
  const id = newId('ride')
  expect(isEntityId('ride', id)).toBe(true)
  for (const wrong of [`${id}0`, id.slice(0, -1), id.replace(/.$/, '-'), 5]) {
    expect(isEntityId('ride', wrong)).toBe(false)
  }
  expect(isEntityId('workout', id)).toBe(false)
  const first = await idFromKey('calendarBreak', 'a', 1000)
  expect(await idFromKey('calendarBreak', 'a', 1000)).toBe(first)
  expect((await idFromKey('calendarBreak', 'b', 1000)).slice(0, 13)).toBe(first.slice(0, 13))
})

it('day arithmetic runs on the calendar, whatever the clocks do', () => {
  expect(addDays('2028-02-28', 1)).toBe('2028-02-29')
  expect(addDays('2026-12-31', 1)).toBe('2027-01-01')
  expect(addDays('2026-02-30', 0)).toBe('2026-03-02')
  expect(daysBetween('2026-03-28', '2026-03-30')).toBe(2)
  expect(daysBetween('2026-03-30', '2026-03-28')).toBe(-2)
  expect(weekdayOf('2026-10-07')).toBe(2)
  expect(['2026-10-05', '2026-10-07', '2026-10-11'].map(mondayOf)).toEqual(Array(3).fill('2026-10-05'))
  expect(() => parseDay('2026-1-07')).toThrow('Invalid date: 2026-1-07')
  expect(localMidnightIso('2026-03-30')).toBe('2026-03-29T22:00:00.000Z')
})

it('cells, emitters and queues keep going when one listener or task fails', async () => {
  const cell = observable<number>(Number.NaN)
  const seen: number[] = []
  const stop = cell.subscribe((value) => seen.push(value))
  for (const value of [Number.NaN, 1, 1, 2]) cell.set(value)
  stop()
  cell.set(3)
  expect(seen).toEqual([1, 2])

  const errors: unknown[] = []
  const heard: string[] = []
  const emitter = createEmitter<string>((error) => errors.push(error))
  emitter.on(() => {
    throw new Error('first')
  })
  emitter.on((value) => heard.push(value))
  emitter.emit('x')
  expect([errors.length, heard]).toEqual([1, ['x']])

  const run = serialQueue()
  const order: number[] = []
  const slow = run(async () => {
    await new Promise((resolve) => setTimeout(resolve, 5))
    order.push(1)
    throw new Error('slow')
  })
  const next = run(() => order.push(2))
  await expect(slow).rejects.toThrow('slow')
  await next
  expect(order).toEqual([1, 2])
})

it('watched queues settle only with the last work that one of them led to', async () => {
  const { queue, haveSettled } = watchedQueues()
  const [first, second] = [queue(), queue()]
  await second(() => {})
  let follow = Promise.resolve()
  await first(() => {
    follow = second(() => new Promise<void>((resolve) => setTimeout(resolve, 5)))
  })
  expect(haveSettled.get()).toBe(false)
  await follow
  expect(haveSettled.get()).toBe(true)
})
