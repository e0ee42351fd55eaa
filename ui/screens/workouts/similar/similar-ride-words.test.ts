import { expect, it } from 'vitest'
import { orderBySlotFit, rowDeltas } from './similarity-words.ts'

const ride = (minutes: number, load = 52, effort = 0.86) => ({ durationSeconds: minutes * 60, load, effort })
const texts = (...of: Parameters<typeof rowDeltas>) => rowDeltas(...of).map(({ text }) => text)

it('compares rounded figures, so that the words agree with what is shown', () => {
  expect(texts(ride(59 + 40 / 60, 52.4, 0.874), ride(60, 51.6))).toEqual([
    'Same length',
    'Same load',
    'Effort +0.01',
  ])
  expect(texts(ride(45, 51.4, 0.8), ride(120, 52.4))).toEqual([
    '1 h 15 min shorter',
    'Load −1',
    'Effort −0.06',
  ])
})

it('tells what the day has no room for, and lists it last', () => {
  const slot = { seconds: 45 * 60, dayName: 'Tuesday' }
  const [tooLong, fits] = [ride(47), ride(45)]
  expect(texts(tooLong, fits, slot)[0]).toBe('2 min over your Tuesday')
  expect(texts(fits, tooLong, slot)[0]).toBe('Fits your Tuesday')
  expect(texts(tooLong, undefined, slot)).toEqual(['Longer than your Tuesday'])
  expect(texts(fits, undefined, slot)).toEqual([])
  expect(orderBySlotFit([tooLong, fits], slot)).toEqual([fits, tooLong])
})
