import { expect, it } from 'vitest'
import { appSettings } from '#core/contract/settings/app-settings.ts'
import { openRider } from '../testing/test-rider.ts'
import { takeLowerStart, undoLowerStart } from './first-feel.ts'

const point = (setFrom: number) =>
  ({ setFrom, low: setFrom - 10, high: setFrom + 10, source: 'rider', method: 'typed.v1' }) as const

it('lowers the starting FTP and puts it back, but never over one that was set since', async () => {
  const rider = await openRider('2026-01-05')
  const { athlete, baseline, storage, clock } = rider
  const change = { from: point(200), to: point(170) }
  const watts = async () => (await athlete.latest()).ftpWatts
  await baseline.setStartingPoint(change.from)

  const taken = await takeLowerStart(rider, change, clock.now())
  expect([await watts(), await storage.getSetting(appSettings.feelChange)]).toEqual([170, taken])
  await undoLowerStart(rider, taken)
  expect([await watts(), await storage.getSetting(appSettings.feelChange)]).toEqual([200, undefined])

  await athlete.update({ ftpWatts: 215 })
  await expect(takeLowerStart(rider, change, clock.now())).rejects.toThrow(
    'You have set your FTP to 215 W since.',
  )
  await expect(undoLowerStart(rider, taken)).rejects.toThrow('You have set your FTP to 215 W since.')
  expect(await watts()).toBe(215)
})
