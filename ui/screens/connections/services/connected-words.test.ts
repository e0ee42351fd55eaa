import { expect, it } from 'vitest'
import { addDays, instantOf, localDateOf } from '#core/base/days.ts'
import type { Integration } from '#core/contract/records/integration-records.ts'
import { isFetchingFirst } from '../connected-services.ts'
import { connectedDetail, connectedStatus } from './connected-words.ts'

const now = new Date(2026, 4, 14, 9).getTime()
const today = localDateOf(now)
const minutesAgo = (minutes: number) => instantOf(now - minutes * 60_000)
const lastError = 'The service is down.'

it.each<[Partial<Integration>, status: string, detail: string, isFetching?: boolean]>([
  [{ provider: 'wahoo' }, 'Bringing your rides in…', '', true],
  [
    { provider: 'wahoo', historyReadAt: minutesAgo(9), lastCheckedAt: minutesAgo(5), latestDay: today },
    '✓ Connected',
    'Checked 5 min ago · newest ride Thu 14 May',
  ],
  [{ provider: 'oura', athleteName: 'robin' }, 'Loading your nights…', 'robin', true],
  // nothing is on its way any more, and the rider may ask again
  [{ provider: 'oura', athleteName: 'robin', lastError }, '✓ Connected', 'robin'],
  [{ provider: 'strava', canImport: true }, '✓ Connected', 'Connected since 1 May', true],
  [{ provider: 'strava', canImport: true, lastError }, '✓ Connected', 'Connected since 1 May'],
  [
    { provider: 'eight_sleep', latestDay: addDays(today, -3) },
    '✓ Connected',
    'Not checked yet · checks every 15 minutes',
  ],
  [
    { provider: 'eight_sleep', latestDay: addDays(today, -4), bedSide: 'left', lastError },
    'No new nights since Sun 10 May',
    'Left side · checks every 15 minutes',
  ],
  [
    { provider: 'garmin', latestDay: today },
    '✓ Connected',
    'Nothing yet. Your first ride or night arrives the next time your Garmin syncs. · latest night Thu 14 May',
  ],
])('tells where a connected service stands: %o', (facts, status, detail, isFetching = false) => {
  const link: Integration = {
    id: 'int_1',
    provider: 'oura',
    connectedAt: new Date(2026, 4, 1, 9).toISOString(),
    autoUpload: false,
    ...facts,
  }
  expect([connectedStatus(link, now).label, connectedDetail(link, now)]).toEqual([status, detail])
  expect(isFetchingFirst(link)).toBe(isFetching)
})
