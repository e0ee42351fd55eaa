import { expect, it } from 'vitest'
import { createPageServices } from '../create-page-services.ts'
import { appInfo, createTestPage, signedInSession, whenTrue } from '../testing/test-page.ts'
import type { ControllerChange } from './controls-store.ts'

it('what is stored wrongly reads as its default, button by button', async () => {
  const { bridge, account } = createTestPage()
  account.settings
    .set('controller.buttonMap', { b: 'pauseResume', a: 'fly', wheel: 'none' })
    .set('gearing.mode', 'magic')
    .set('gearing.style', 'sram')
    .set('gearing.baseLevel', 26)
  const { controls } = createPageServices(bridge, appInfo, signedInSession)
  await whenTrue(controls.loaded)
  expect(controls.settings.get()).toMatchObject({
    buttonMap: { b: 'pauseResume', a: 'skipStep', plus: 'shiftUp' },
    gearingMode: 'resistance',
    shiftStyle: 'sram',
  })
  expect(Object.keys(controls.settings.get().buttonMap)).toHaveLength(10)
  expect(controls.settings.get().baseLevel).toBeUndefined()
})

it('a change is checked, merged and written as far as it says something new', async () => {
  const { bridge, account } = createTestPage()
  const { controls } = createPageServices(bridge, appInfo, signedInSession)
  const refused: [ControllerChange, string][] = [
    [{ gearPreset: 'tandem' as 'flat' }, 'That gear preset does not exist.'],
    [{ baseLevel: 25.6 }, 'The base resistance must be between 0 and 25.5.'],
    [
      { buttonMap: { toString: 'none' } as object },
      'That button map has a button or an action Ormelo does not know.',
    ],
  ]
  for (const [change, words] of refused) await expect(controls.update(change)).rejects.toThrow(words)

  await controls.update({ gearPreset: 'mixedTerrain' })
  expect(account.written).not.toContain('gearing.preset')
  await controls.update({ buttonMap: { b: 'pauseResume' }, baseLevel: 25.5 })
  expect(account.settings.get('controller.buttonMap')).toMatchObject({ b: 'pauseResume', plus: 'shiftUp' })
  expect(controls.settings.get()).toMatchObject({ baseLevel: 25.5, gearPreset: 'mixedTerrain' })
})

it('a change keeps what the rider has set before, also when that could not be read at first', async () => {
  const { bridge, account, answers } = createTestPage({
    'storage:get': () => {
      throw new Error('The disk is busy')
    },
  })
  account.settings.set('controller.buttonMap', { b: 'pauseResume' })
  const { controls } = createPageServices(bridge, appInfo, signedInSession)
  await whenTrue(controls.loaded)
  delete answers['storage:get']
  await controls.update({ buttonMap: { a: 'none' } })
  expect(account.settings.get('controller.buttonMap')).toMatchObject({ a: 'none', b: 'pauseResume' })
  expect(controls.settings.get().buttonMap).toMatchObject({ a: 'none', b: 'pauseResume' })
})
