import { expect, it } from 'vitest'
import { appSettings, type TodayCardsPick } from '#core/contract/settings/app-settings.ts'
import { createPageSettings } from '#platform/setting-cells.ts'
import { closeTodayCard, keepClosedCard, pickTodayCards } from './pick-card.ts'

const hour = 3_600_000
const ids = ['a', 'b', 'c']
const pick = (stored: TodayCardsPick | undefined, now: number, eligible: readonly string[] = ids) =>
  pickTodayCards(stored, eligible, now, () => 0)

it('keeps a card for 18 hours, then shows another', () => {
  const first = pick(undefined, 0)
  expect(first).toEqual({ shown: [first.shown[0]], since: 0, dismissed: [] })
  expect(pick(first, 17 * hour)).toEqual(first)
  const second = pick(first, 18 * hour)
  expect(second.since).toBe(18 * hour)
  expect(second.shown).not.toEqual(first.shown)
  // the clock was set back, or only one card is left
  expect(pick({ ...first, since: 5 * hour }, 0).since).toBe(0)
  expect(pick(first, 20 * hour, first.shown).shown).toEqual(first.shown)
})

it('never shows a closed card again, and nothing in its place for now', () => {
  const first = pick(undefined, 0)
  const closed = closeTodayCard(first, first.shown[0]!)
  expect(pick(closed, hour).shown).toEqual([])
  const later = pick(closed, 20 * hour)
  expect(ids.filter((id) => !first.shown.includes(id))).toContain(later.shown[0])
  expect(pick(closed, 20 * hour, ['d'])).toEqual({ shown: ['d'], since: 20 * hour, dismissed: [] })
})

it('never forgets the cards closed before, whether or not they could be read', async () => {
  const account = { stored: { shown: [], since: 0, dismissed: ['a'] } as unknown, canRead: false }
  const settings = createPageSettings({
    get: async () => {
      if (!account.canRead) throw new Error('The disk is busy.')
      return account.stored
    },
    set: async (_key, value) => {
      account.stored = value
    },
  })
  const cell = settings.cell(appSettings.todayCards)
  const withoutStored = { shown: ['b'], since: hour, dismissed: [] }
  await expect(keepClosedCard(cell, withoutStored, 'b')).rejects.toThrow('The disk is busy.')
  expect(account.stored).toMatchObject({ dismissed: ['a'] })
  account.canRead = true
  await keepClosedCard(cell, withoutStored, 'b')
  await expect.poll(() => account.stored).toEqual({ shown: [], since: hour, dismissed: ['a', 'b'] })
})
