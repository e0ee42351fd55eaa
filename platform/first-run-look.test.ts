import { expect, it } from 'vitest'
import { settingsAccess } from '#core/contract/settings/setting.ts'
import { createFirstRunLook, lookShareHash, pickFirstRunLook } from './first-run-look.ts'

const storageWith = (stored: unknown) => {
  const written: unknown[] = []
  const access = settingsAccess({
    get: async () => {
      if (stored instanceof Error) throw stored
      return stored
    },
    set: async (_key, value) => void written.push(value),
  })
  return { written, ...access }
}

it('the look is decided once, and kept unless it was forced or may be stored already', async () => {
  const cases = [
    { stored: undefined, look: 'stage', written: ['stage'] },
    { stored: 'classic', look: 'classic', written: [] },
    { stored: 'baroque', look: 'stage', written: ['stage'] },
    { stored: new Error('locked'), look: 'stage', written: [] },
    { stored: undefined, forced: 'classic', look: 'classic', written: [] },
  ] as const
  for (const { stored, look, written, ...forced } of cases) {
    const storage = storageWith(stored)
    const service = createFirstRunLook({ storage, installId: 'ins_1', ...forced })
    expect(await Promise.all([service.decide(), service.decide()])).toEqual([look, look])
    expect([service.look.get(), storage.written]).toEqual([look, written])
  }
})

it('installations spread evenly over the looks, each always with the same one', () => {
  const ids = Array.from({ length: 4000 }, (_, index) => `ins_${index}`)
  const onStage = ids.filter((id) => pickFirstRunLook(id, 0.25) === 'stage').length
  expect(Math.abs(onStage / ids.length - 0.25)).toBeLessThan(0.03)
  expect(lookShareHash('ins_1')).toBe(0.23533873702399433)
})
