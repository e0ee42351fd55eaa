import { expect, it } from 'vitest'
import { createViewTimer } from './record-dialog.ts'

it('tells the time in view apart from the time the page was hidden', () => {
  let now = 0
  const timer = createViewTimer(() => now)
  expect(timer.close()).toBeUndefined()
  timer.open()
  timer.hide()
  now = 2000
  timer.hide()
  timer.show()
  now = 5040
  expect(timer.close()).toEqual({ seconds: 3, hiddenSeconds: 2 })
})
