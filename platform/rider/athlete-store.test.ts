import { expect, it } from 'vitest'
import type { SettingsAccess } from '#core/contract/settings/setting.ts'
import { createFakeClock } from '#core/testing/fake-clock.ts'
import { createPageServices } from '../create-page-services.ts'
import { appInfo, createTestPage, signedInSession, whenTrue } from '../testing/test-page.ts'
import { type AthleteChange, createAthleteStore } from './athlete-store.ts'

it('numbers are rounded to how they are kept, and refused beyond their limits', async () => {
  const { bridge, account } = createTestPage()
  const { athlete } = createPageServices(bridge, appInfo, signedInSession)
  const cases: [AthleteChange, string, unknown][] = [
    [{ ftpWatts: 49.6 }, 'athlete.ftpWatts', 50],
    [{ ftpWatts: 700.4 }, 'athlete.ftpWatts', 700],
    [{ weightKg: 72.46 }, 'athlete.weightKg', 72.5],
    [{ weightKg: undefined }, 'athlete.weightKg', null],
    [{ clock: '12h' }, 'athlete.clock', '12h'],
  ]
  for (const [change, key, stored] of cases) {
    await athlete.update(change)
    expect(account.settings.get(key)).toBe(stored)
  }
  const refused: [AthleteChange, string][] = [
    [{ ftpWatts: 700.6 }, 'FTP must be between 50 and 700 W.'],
    [{ ftpWatts: Number.NaN }, 'FTP must be between 50 and 700 W.'],
    [{ weightKg: 29 }, 'Weight must be between 30 and 250 kg.'],
    [{ weightUnit: 'st' as 'lb' }, 'Weight is shown in kg or lb.'],
  ]
  for (const [change, words] of refused) await expect(athlete.update(change)).rejects.toThrow(words)
  expect(athlete.settings.get()).toEqual({ ftpWatts: 700, ftpSetAt: expect.any(String), clock: '12h' })
})

it('a weight is measured only when it changed', async () => {
  const clock = createFakeClock()
  const { bridge, account } = createTestPage()
  const { athlete } = createPageServices(bridge, appInfo, signedInSession, clock)
  for (const weightKg of [70, 70, 71, undefined]) await athlete.update({ weightKg })
  expect([...account.anchors.values()].map(({ kind, value }) => `${kind} ${value}`)).toEqual([
    'weight 70',
    'weight 71',
  ])
  expect(athlete.settings.get()).toEqual({ ftpWatts: 175 })
})

it('numbers that could not be read at the start are read when they are needed, and never guessed', async () => {
  let isBusy = true
  const getSetting = async ({ key }: { readonly key: string }) => {
    if (isBusy) throw new Error('The disk is busy.')
    return key === 'athlete.ftpWatts' ? 240 : undefined
  }
  const storage = { getSetting, setSetting: async () => {} } as SettingsAccess
  const athlete = createAthleteStore({ storage, onReadError: () => {} })
  await expect(athlete.latest()).rejects.toThrow('The disk is busy.')
  isBusy = false
  expect((await athlete.latest()).ftpWatts).toBe(240)
  expect(athlete.settings.get().ftpWatts).toBe(240)

  isBusy = true
  const changed = createAthleteStore({ storage, onReadError: () => {} })
  await whenTrue(changed.loaded)
  isBusy = false
  await changed.update({ weightKg: 70 })
  expect(changed.settings.get()).toEqual({ ftpWatts: 240, weightKg: 70 })
})

it('settings of another device come in, what is unreadable counts as not set, and equal ones disturb nobody', async () => {
  const { bridge, account, tell } = createTestPage()
  account.settings.set('athlete.ftpWatts', 900).set('athlete.weightKg', 70)
  const { athlete } = createPageServices(bridge, appInfo, signedInSession)
  await whenTrue(athlete.loaded)
  expect(athlete.settings.get()).toEqual({ ftpWatts: 175, weightKg: 70 })

  let changes = 0
  athlete.settings.subscribe(() => {
    changes += 1
  })
  tell('onSyncApplied', ['athlete'])
  await athlete.update({})
  expect(changes).toBe(0)
  account.settings.set('athlete.ftpWatts', 240)
  tell('onSyncApplied', ['athlete'])
  await athlete.update({})
  expect([changes, athlete.settings.get().ftpWatts]).toEqual([1, 240])
})
