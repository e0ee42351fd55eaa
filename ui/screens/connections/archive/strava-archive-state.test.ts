import { expect, it } from 'vitest'
import type { StravaArchiveImport } from '#core/contract/records/integration-records.ts'
import { type StravaArchiveFacts, stravaArchiveState } from './strava-archive-state.ts'

const at = (day: number, hour = 12) => new Date(2026, 4, day, hour)
const instant = (day: number, hour?: number) => at(day, hour).toISOString()
const report = { added: 3, present: 1, notRides: 0, failed: 0 }
const archive = (record: Partial<StravaArchiveImport>): StravaArchiveImport => ({
  athleteId: '7',
  status: 'waiting',
  ...record,
})
const limited = { outcome: 'limited', at: at(5).getTime() } as const
const importing = archive({ status: 'importing', startedAt: instant(5, 13) })
const failed = archive({ status: 'failed', startedAt: instant(5, 13), progress: { done: 0, total: 9 } })
const done = (day: number) =>
  archive({ status: 'done', startedAt: instant(day, 10), finishedAt: instant(day, 11), report })

it.each<[string, Partial<StravaArchiveFacts>, object]>([
  ['nothing yet', { archive: null }, { state: 'idle' }],
  [
    'a request on its way',
    { archive: archive({ requestedAt: instant(4) }) },
    { state: 'waiting', on: '2026-05-04' },
  ],
  [
    'a limit whose request is known',
    { asked: limited, archive: archive({ requestedAt: instant(2) }) },
    { state: 'limited', on: '2026-05-02', againOn: '2026-05-09' },
  ],
  ['a limit alone', { asked: limited }, { state: 'limited' }],
  [
    'a request that the server has not heard of',
    { asked: { ...limited, outcome: 'asked' }, archive: done(4) },
    { state: 'waiting', on: '2026-05-05' },
  ],
  [
    'a request whose download could not begin',
    {
      asked: { ...limited, outcome: 'asked' },
      archive: archive({ status: 'failed', failure: 'expired', finishedAt: instant(6) }),
    },
    { state: 'failed', failure: 'expired' },
  ],
  [
    'an import after the limit',
    { asked: limited, archive: importing },
    { state: 'importing', where: 'server' },
  ],
  ['an import before the limit', { asked: limited, archive: done(4) }, { state: 'limited' }],
  [
    'a visit to Strava after the last import',
    { openedAt: instant(6), email: 'a@b.example', archive: done(5) },
    { state: 'waiting', opened: true, on: '2026-05-06', from: 'a@b.example' },
  ],
  [
    'an import since that visit',
    { openedAt: instant(4), archive: done(5) },
    { state: 'done', on: '2026-05-05' },
  ],
  [
    'a failure since that visit',
    { openedAt: instant(4), archive: failed },
    { state: 'failed', failure: 'other', on: '2026-05-05', askedOn: false },
  ],
  [
    'a zip that came in',
    { zip: { state: 'done', at: at(6).getTime(), report }, archive: done(5) },
    { state: 'done', on: '2026-05-06', report },
  ],
  [
    'an import after the zip',
    { zip: { state: 'done', at: at(4).getTime(), report }, archive: importing },
    { state: 'importing', where: 'server' },
  ],
])('%s', (_, facts, expected) => {
  expect(stravaArchiveState({ isAsking: false, stravaConnected: false, ...facts })).toMatchObject(expected)
})

it('names no e-mail to forward from once Strava is connected, and no progress of nothing', () => {
  const opened = { isAsking: false, stravaConnected: true, openedAt: instant(6), email: 'a@b.example' }
  expect(stravaArchiveState(opened)).toMatchObject({ state: 'waiting', from: undefined })
  expect(stravaArchiveState({ ...opened, openedAt: undefined, archive: failed })).not.toHaveProperty(
    'progress',
  )
})

it('names no day to ask again when the limit comes from a later request than the known one', () => {
  const known = archive({ status: 'done', requestedAt: instant(-9) })
  const facts = { isAsking: false, stravaConnected: false, asked: limited, archive: known }
  expect(stravaArchiveState(facts)).toEqual({ state: 'limited' })
})
