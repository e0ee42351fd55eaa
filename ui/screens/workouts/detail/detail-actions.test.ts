import { expect, it } from 'vitest'
import { arrangeDetailActions, type DetailAction } from './detail-actions.ts'

const arrange = (
  actions: readonly DetailAction[],
  state: { canRide?: boolean; picked?: boolean; settled?: boolean } = {},
) =>
  arrangeDetailActions({
    available: new Set(actions),
    canRide: false,
    picked: false,
    settled: false,
    ...state,
  })

it('leads with the first thing to do where the workout can’t be ridden', () => {
  const actions: DetailAction[] = ['move', 'moveToToday', 'skip', 'similar', 'add']
  const menu = [
    ['moveToToday', 'skip'],
    ['similar', 'add'],
  ]
  expect(arrange(actions)).toEqual({ lead: 'move', leadFilled: true, menu })
  expect(arrange(actions, { settled: true })).toEqual({ lead: 'move', leadFilled: false, menu })
  expect(arrange(actions, { canRide: true })).toEqual({ beside: 'move', leadFilled: false, menu })
  expect(arrange(['replace', 'restore', 'add']).lead).toBe('replace')
  expect(arrange(['similar', 'add'], { canRide: true })).toMatchObject({ beside: 'add', menu: [['similar']] })
})

it('offers a picked workout in the planned one’s place', () => {
  const picked: DetailAction[] = ['takePick', 'similar']
  expect(arrange(picked, { picked: true, canRide: true })).toMatchObject({
    beside: 'takePick',
    menu: [['similar']],
  })
  expect(arrange(picked, { picked: true })).toMatchObject({
    lead: 'takePick',
    leadFilled: true,
    beside: 'similar',
    menu: [],
  })
  expect(arrange(['similar'], { picked: true })).toMatchObject({ beside: 'similar', menu: [] })
})
