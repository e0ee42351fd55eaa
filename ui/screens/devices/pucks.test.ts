import { expect, it } from 'vitest'
import { puckHint, pucksSummary } from './pucks.ts'
import { puckDevice } from './testing/test-devices.ts'

const away = { connection: 'reconnecting' } as const

it('asks for the puck that sleeps or is missing', () => {
  expect(puckHint([puckDevice('right')])).toBeUndefined()
  expect(puckHint([puckDevice('right', away), puckDevice('left')])).toBe('Click the button puck')
  expect(puckHint([puckDevice('right', away), puckDevice('left', away)])).toBe('Click both pucks')
  expect(puckHint([puckDevice('right', away)])).toBe(
    'Click the button puck. Add the arrow puck too so the Click stays connected.',
  )
  expect(pucksSummary([puckDevice('right')])).toBe('Button puck connected · Arrow puck not added yet')
  expect(pucksSummary([puckDevice('left', away)])).toBe(
    'Button puck not added yet · Arrow puck reconnecting…',
  )
})
