import { expect, it } from 'vitest'
import type { AccountDatabase } from '../database/sql-access.ts'
import { insertRow } from '../testing/insert-row.ts'
import { openTestDatabase } from '../testing/test-database.ts'
import { attachSyncUser } from './account-binding.ts'
import { createOutbox } from './outbox.ts'
import { withApplyingFlag } from './sync-state.ts'

const dateOf = async (db: AccountDatabase, table: string, key = 'id') =>
  (await db.query(`SELECT ${key} AS id, updated_at FROM ${table} ORDER BY ${key}`)).map(
    (row) => `${row.id} ${row.updated_at}`,
  )

it('a change is dated after what it changes, whatever the clock says', async () => {
  const db = await openTestDatabase()
  await attachSyncUser(db, 'usr_a')
  await insertRow(db, 'goal', { id: 'gol_a', updated_at: '2099-10-07T10:00:59.999Z' })
  const edit = (at: string) => db.execute("UPDATE goal SET name = 'Later', updated_at = ?", [at])
  await edit('2026-10-07T10:00:00.000Z')
  expect(await dateOf(db, 'goal')).toEqual(['gol_a 2099-10-07T10:01:00.000Z'])
  // a change of the server brings its own date, and one that is no news to the server none
  await withApplyingFlag(db, (handle) =>
    handle.execute("UPDATE goal SET updated_at = '2098-01-01T00:00:00.000Z'"),
  )
  await db.execute("UPDATE goal SET name = 'Again'")
  expect(await dateOf(db, 'goal')).toEqual(['gol_a 2098-01-01T00:00:00.000Z'])
  await db.execute('DELETE FROM goal')
  expect(await createOutbox(db).next(9)).toMatchObject([
    { rowId: 'gol_a', op: 'delete', queuedAt: '2098-01-01T00:00:00.001Z' },
  ])

  // the settings are one record: the last change dates it, not the latest clock
  const set = (key: string, at: string) =>
    db.execute(
      `INSERT INTO settings (key, value, updated_at) VALUES (?, '1', ?)
       ON CONFLICT (key) DO UPDATE SET updated_at = excluded.updated_at`,
      [key, at],
    )
  await set('athlete.ftpWatts', '2099-01-01T00:00:00.000Z')
  await set('athlete.weightKg', '2026-01-01T00:00:00.000Z')
  await set('athlete.ftpWatts', '2026-01-01T00:00:00.000Z')
  await set('athlete.zone', '2026-01-01T00:00:00.000Z')
  expect(await dateOf(db, 'settings', 'key')).toEqual([
    'athlete.ftpWatts 2099-01-01T00:00:00.002Z',
    'athlete.weightKg 2099-01-01T00:00:00.001Z',
    'athlete.zone 2026-01-01T00:00:00.000Z',
  ])
})

it('two changes in one millisecond are two changes', async () => {
  const db = await openTestDatabase()
  await attachSyncUser(db, 'usr_a')
  const outbox = createOutbox(db)
  await insertRow(db, 'goal', { id: 'gol_a' })
  for (let change = 0; change < 50; change += 1) {
    const [sent] = await outbox.next(1)
    await db.execute('UPDATE goal SET name = ?', [String(change)])
    await outbox.settle(sent!)
    expect(await outbox.count()).toBe(1)
  }
})
