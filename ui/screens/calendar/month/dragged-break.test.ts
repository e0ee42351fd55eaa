import { expect, it } from 'vitest'
import { draggedBreakRange } from './dragged-break.ts'

const at = '2026-10-01T00:00:00.000Z'
const planBreak = {
  id: 'brk_1',
  name: 'Skiing',
  start: '2026-10-10',
  end: '2026-10-14',
  mode: 'shift',
  createdAt: at,
  updatedAt: at,
} as const

it.each([
  ['move', '2026-10-12', '2026-10-15', '2026-10-13', '2026-10-17'],
  ['start', '2026-10-10', '2026-10-08', '2026-10-08', '2026-10-14'],
  ['start', '2026-10-10', '2026-10-16', '2026-10-14', '2026-10-16'],
  ['end', '2026-10-14', '2026-10-08', '2026-10-08', '2026-10-10'],
] as const)('drags days off by %s from %s to %s', (grip, grabbed, over, start, end) => {
  expect(draggedBreakRange({ planBreak, grip, grabbed, over })).toEqual({ start, end })
})
