import { expect, it, vi } from 'vitest'
import { appSettings } from '#core/contract/settings/app-settings.ts'
import { createPageSettings } from './setting-cells.ts'

const { cadenceFloor } = appSettings

function storage(stored: unknown) {
  const writes: ((error?: Error) => void)[] = []
  const account = { stored }
  const settings = createPageSettings({
    get: async () => account.stored,
    set: (_key, value) =>
      new Promise((resolve, reject) => {
        writes.push((error) => {
          if (error) return reject(error)
          account.stored = value
          resolve()
        })
      }),
  })
  /** Lets the write under way end. */
  const answer = async (error?: Error) => {
    await vi.waitFor(() => expect(writes).not.toHaveLength(0))
    writes.shift()?.(error)
  }
  return { account, settings, answer }
}

it('a choice holds for everybody at once, and the stored one again when it could not be kept', async () => {
  const { settings, answer } = storage(70)
  const cell = settings.cell(cadenceFloor)
  const heard: number[] = []
  settings.cell(cadenceFloor).subscribe((rpm) => heard.push(rpm))
  expect([cell.get(), cell.loaded.get()]).toEqual([85, false])
  await cell.refresh()
  expect(cell.loaded.get()).toBe(true)

  const saves = [cell.save(80), cell.save(90)]
  const refreshed = cell.refresh()
  expect(cell.get()).toBe(90)
  await answer()
  await answer(new Error('The disk is full.'))
  expect(await Promise.allSettled(saves)).toMatchObject([
    { status: 'fulfilled' },
    { status: 'rejected', reason: { message: 'The disk is full.' } },
  ])
  await refreshed
  expect(heard).toEqual([70, 80, 90, 80])
})

it('what is only remembered stays on the page even if it could not be kept', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {})
  const { settings, account, answer } = storage(70)
  settings.cell(cadenceFloor).remember(75)
  await answer(new Error('The disk is full.'))
  await vi.waitFor(() => expect(log).toHaveBeenCalled())
  log.mockRestore()
  expect([settings.cell(cadenceFloor).get(), account.stored]).toEqual([75, 70])
})
