/*
 * Checks the settings tables against what setting.ts promises of reading and writing. The first
 * two tests call read and write directly; the third goes through settingsAccess over a Map, so it
 * also shows what ends up stored.
 */
import { expect, it } from 'vitest'
import { appSettings, athleteSettings } from './app-settings.ts'
import { type Setting, settingsAccess } from './setting.ts'

/**
 * feltDismissed makes a setting for each ride, so one is made here in place of the function;
 * Object.values then yields settings alone.
 */
const all = { ...appSettings, ...athleteSettings, feltDismissed: appSettings.feltDismissed('ride_1') }

it('every setting has a key of its own, and a default that can be kept', () => {
  const entries: readonly Setting<unknown>[] = Object.values(all)
  expect(new Set(entries.map(({ key }) => key)).size).toBe(entries.length)
  for (const { initial, read, write } of entries) {
    expect(read(undefined)).toEqual(initial)
    // A setting without a default writes undefined as null, which must read back as undefined.
    expect(read(write(initial))).toEqual(initial)
  }
})

it('what is stored wrongly reads as the default, entry by entry in a map', () => {
  const lags = { up: [1200], down: [300] }
  // Each row holds a setting, what is stored and what is read. A lead of 0.7 is 1.4 steps of 0.5
  // and falls back to null, while 1.5 is 3 steps and stays.
  const cases: [Setting<unknown>, unknown, unknown][] = [
    [appSettings.autoPause, 'no', true],
    [appSettings.cadenceFloor, 85.5, 85],
    [appSettings.ergLead, 0.7, null],
    [appSettings.ergLead, 1.5, 1.5],
    [appSettings.heldTarget, { aim: 'upper', halfWidthBpm: 1 }, { aim: 'middle' }],
    [appSettings.ergLags, { a: lags, b: { up: [9000], down: [] } }, { a: lags }],
    [appSettings.ergLags, 'none', {}],
    [appSettings.todayCards, { shown: 'a', since: 1, dismissed: [] }, undefined],
    [athleteSettings.weightKg, null, undefined],
    [athleteSettings.ftpWatts, 212.5, 212.5],
  ]
  for (const [{ read }, stored, value] of cases) expect(read(stored)).toEqual(value)
})

it('reading changes nothing, no unsound value is stored, and an absent one is stored as null', async () => {
  const stored = new Map<string, unknown>([['ride.cadenceFloor', 'fast']])
  const settings = settingsAccess({
    get: async (key) => stored.get(key),
    set: async (key, value) => void stored.set(key, value),
  })
  expect(await settings.getSetting(appSettings.cadenceFloor)).toBe(85)
  // 30 is below the floor's minimum of 40, so write throws before set is called and 'fast' stays
  // stored.
  await expect(settings.setSetting(appSettings.cadenceFloor, 30)).rejects.toThrow(
    'ride.cadenceFloor cannot be stored',
  )
  expect(stored.get('ride.cadenceFloor')).toBe('fast')
  await settings.setSetting(athleteSettings.weightKg, undefined)
  expect(stored.get('athlete.weightKg')).toBeNull()
})
