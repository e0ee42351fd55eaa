import { expect, it } from 'vitest'
import type { SyncStatus } from '#core/contract/records/session-state.ts'
import { syncLineWords } from './sync-line-words.ts'

const now = new Date(2026, 9, 7, 20, 0).getTime()
const at = (...[day, hours, minutes, seconds = 0]: [number, number, number, number?]) =>
  new Date(2026, 9, day, hours, minutes, seconds).toISOString()

it('tells how far the account is in step with the server', () => {
  const cases: [SyncStatus, string][] = [
    [{ state: 'idle' }, 'Synced'],
    [{ state: 'idle', lastSyncedAt: at(7, 20, 1) }, 'Synced just now'],
    [{ state: 'idle', lastSyncedAt: at(7, 19, 59, 1) }, 'Synced just now'],
    [{ state: 'idle', lastSyncedAt: at(7, 19, 1) }, 'Synced 59 min ago'],
    [{ state: 'idle', lastSyncedAt: at(7, 18, 59) }, 'Synced 1 h ago'],
    [{ state: 'idle', lastSyncedAt: at(5, 21, 0) }, 'Synced 1 day ago'],
    [{ state: 'offline' }, 'Offline'],
    [{ state: 'offline', lastSyncedAt: at(7, 18, 5) }, 'Offline since 18:05'],
    [{ state: 'offline', lastSyncedAt: at(6, 18, 5) }, 'Offline since yesterday, 18:05'],
    [{ state: 'syncing', phase: 'catalog', done: 3 }, 'Syncing…'],
  ]
  for (const [status, words] of cases) expect(syncLineWords(status, now, '24h').words).toBe(words)

  const download: SyncStatus = { state: 'syncing', phase: 'catalog', done: 1250, total: 5000 }
  expect(syncLineWords(download, now, '24h')).toMatchObject({
    words: 'Downloading workouts (1,250 of 5,000)…',
    progress: 0.25,
  })
})

it('tells what failed apart from why', () => {
  const cases: [string, string, string][] = [
    [
      'A change could not be saved: Invalid ride: samples',
      'A change could not be saved',
      'Invalid ride: samples',
    ],
    ['The server is busy.', 'Sync failed', 'The server is busy.'],
  ]
  for (const [message, words, detail] of cases) {
    expect(syncLineWords({ state: 'error', message }, now, '24h')).toMatchObject({ words, detail })
  }
})
