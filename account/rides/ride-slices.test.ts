import { expect, it } from 'vitest'
import { createSettingsStore } from '../database/settings-store.ts'
import type { SqlAccess } from '../database/sql-access.ts'
import { openTestDatabase } from '../testing/test-database.ts'
import { createBaselineEvidence } from './baseline-evidence.ts'
import { createRideStore } from './ride-store.ts'

it('reads the numbers of all rides from their index, without a look at each ride', async () => {
  const db = await openTestDatabase()
  const plans: unknown[] = []
  const watched: SqlAccess = {
    ...db,
    async query(sql, params) {
      if (sql.includes('FROM ride')) {
        plans.push(...(await db.query(`EXPLAIN QUERY PLAN ${sql}`, params)).map(({ detail }) => detail))
      }
      return db.query(sql, params)
    },
  }
  const rides = createRideStore({ db: watched })
  await rides.history()
  await rides.efforts()
  await rides.bestCurve({})
  await createBaselineEvidence(watched, createSettingsStore(db)).read('2026-10-07')
  expect(plans).toHaveLength(4)
  for (const plan of plans) expect(plan).toContain('USING COVERING INDEX ride_numbers')
})
