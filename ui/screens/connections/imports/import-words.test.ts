import { expect, it } from 'vitest'
import type { FinishedSiteImport } from '#core/contract/records/session-state.ts'
import {
  importTimeLeft,
  localImportProgress,
  localImportStatus,
  localImportSummary,
  type RunningImport,
} from './import-words.ts'

const reader = { today: '2026-05-14', clock: '24h', device: 'Mac' } as const
const at = new Date(2026, 4, 14, 9, 5).toISOString()
const site = { ready: true, signedIn: true }
const ready = {
  source: 'trainerroad',
  finishedAt: at,
  state: 'ready',
  added: 0,
  present: 3,
  failed: [],
} as const
const stopped = { source: 'trainerroad', finishedAt: at, state: 'stopped', done: 40, total: 1200 } as const
const failed = (
  kind: Extract<FinishedSiteImport, { state: 'failed' }>['kind'],
  done = 0,
  total = 0,
): FinishedSiteImport => ({
  source: 'trainerroad',
  finishedAt: at,
  state: 'failed',
  kind,
  message: 'The disk is full.',
  done,
  total,
})

it('says where an import stands, and offers the way on', () => {
  const words = (...[status, of = site]: [FinishedSiteImport?, typeof site?]) => {
    const { status: chip, detail, start } = localImportStatus('TrainerRoad', status, of, reader)
    return [chip?.label, detail, start]
  }
  expect(words(ready, { ready: false, signedIn: true })).toEqual([undefined, 'Not available yet', undefined])
  expect(words()).toEqual([undefined, 'Not imported yet', 'Sign in and import'])
  expect(words(ready)).toEqual([
    '✓ Imported',
    'Nothing new. Checked today, 09:05 · signed in on this Mac',
    'Import new rides',
  ])
  expect(words({ ...ready, added: 2 }, { ready: true, signedIn: false })[1]).toBe('Imported today, 09:05.')
  expect(words(stopped)).toEqual([
    undefined,
    'Stopped at 40 of 1,200 rides. The rest is still on TrainerRoad.',
    'Sign in and finish',
  ])
  expect(words(failed('signed-out'))).toEqual([
    '⚠ Sign in again',
    'TrainerRoad stopped taking your sign-in today. New rides since then haven’t been brought in.',
    'Sign in and import',
  ])
  expect(words(failed('signed-out', 1, 9))[1]).toBe('TrainerRoad signed you out after 1 of 9 rides.')
  expect(words(failed('unreachable', 1, 9))[1]).toBe(
    'Check this Mac’s connection, then try again. The 1 ride it brought in stays.',
  )
  expect(words(failed('slow-down', 2, 9))).toEqual([
    '⚠ TrainerRoad asked for a pause',
    'Try again in a while. The 2 rides it brought in stay.',
    'Try again',
  ])
  expect(words(failed('other'))[1]).toBe('The disk is full.')
})

it('sums an import up in one line', () => {
  const title = (status: FinishedSiteImport | RunningImport) =>
    localImportSummary('TrainerRoad', status, reader)?.title
  expect(title({ state: 'listing', source: 'trainerroad', found: 3 })).toBe(
    'Bringing in your rides from TrainerRoad',
  )
  expect(title({ ...ready, added: 1 })).toBe('Brought in 1 ride from TrainerRoad.')
  expect(title(ready)).toBe('Your TrainerRoad rides were already here.')
  expect(title({ ...ready, present: 0 })).toBe('TrainerRoad had no rides to bring in.')
  expect(title(stopped)).toBe('Stopped bringing in your TrainerRoad rides')
  expect(title(failed('changed'))).toBe('Can’t get rides from TrainerRoad')
  expect(localImportSummary('TrainerRoad', { state: 'idle' }, reader)).toBeUndefined()
})

it('tells how far it is, and how long it takes once that can be told', () => {
  const now = Date.parse(at)
  const importing = {
    state: 'importing',
    source: 'trainerroad',
    done: 25,
    total: 1200,
    skipped: 5,
    added: 20,
    startedAt: new Date(now - 60_000).toISOString(),
    reached: '2024-03',
  } as const
  expect(localImportProgress('TrainerRoad', importing, now)).toEqual({
    left: '25 of 1,200 rides · back to Mar 2024',
    right: 'about 59 min left',
  })
  expect(importTimeLeft({ ...importing, done: 24 }, now)).toBeUndefined()
  expect(importTimeLeft({ ...importing, total: 10_000 }, now)).toBe('about 8 h left')
  expect(importTimeLeft({ ...importing, total: 25 }, now)).toBe('less than a minute left')
  const pausedUntil = new Date(now + 30_000).toISOString()
  expect(localImportProgress('TrainerRoad', { ...importing, pausedUntil }, now).right).toBe(
    'TrainerRoad asked for a pause. Carrying on in 1 min.',
  )
})
