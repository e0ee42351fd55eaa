import { expect, it } from 'vitest'
import { createApiClient } from '#core/contract/client/api-client.ts'
import type { Integration } from '#core/contract/records/integration-records.ts'
import { openTestDatabase } from '../testing/test-database.ts'
import { createIntegrations } from './integrations.ts'

const link: Integration = {
  id: 'int_1',
  provider: 'eight_sleep',
  connectedAt: '2026-10-01T10:00:00.000Z',
  autoUpload: false,
}

it.each<[string, Partial<Integration>, boolean]>([
  ['never asked', {}, true],
  ['asked a while ago', { lastCheckedAt: '2026-10-07T09:45:00.000Z', latestDay: '2026-10-06' }, true],
  ['asked just now', { lastCheckedAt: '2026-10-07T09:46:00.000Z' }, false],
  ['up to date', { latestDay: '2026-10-07' }, false],
  ['taken back', { revokedAt: '2026-10-02T10:00:00.000Z' }, false],
])('asks a tracker that was %s for a new night: %j', async (_, state, asks) => {
  const calls: string[] = []
  const api = createApiClient({
    baseUrl: 'http://localhost',
    getAccessToken: async () => 'token',
    refresh: async () => undefined,
    fetch: async (url, init) => {
      calls.push(`${init?.method} ${new URL(String(url)).pathname}`)
      return Response.json(init?.method === 'GET' ? [{ ...link, ...state }] : link)
    },
  })
  const integrations = createIntegrations({
    db: await openTestDatabase(),
    api,
    syncNow: async () => void calls.push('sync'),
    now: () => '2026-10-07T10:00:00.000Z',
  })
  const both = await Promise.all([integrations.refreshEightSleep(), integrations.refreshEightSleep()])
  expect(both).toEqual([asks, asks])
  expect(calls).toEqual(
    asks ? ['GET /integrations', 'POST /integrations/eight-sleep/check', 'sync'] : ['GET /integrations'],
  )
})
