import { afterEach, beforeEach, expect, it } from 'vitest'
import { migrate } from '../database/migrate.ts'
import { openAccountDatabase } from '../database/open-database.ts'
import type { AccountDatabase } from '../database/sql-access.ts'
import { insertRow } from '../testing/insert-row.ts'
import { attachSyncUser } from './account-binding.ts'
import { accountTables } from './account-tables.ts'
import { createOutbox } from './outbox.ts'
import { getSyncState, setSyncState, syncStateKeys, withApplyingFlag } from './sync-state.ts'

let db: AccountDatabase
beforeEach(async () => {
  db = openAccountDatabase(':memory:')
  await migrate(db)
})
afterEach(() => db.close())

const count = async (table: string) =>
  Number((await db.query(`SELECT COUNT(*) AS rows FROM ${table}`))[0]?.rows)
const queued = async () =>
  (await createOutbox(db).next(100)).map(({ entity, rowId }) => `${entity} ${rowId}`).toSorted()

it('a first binding queues what is here, and data of another user is wiped', async () => {
  await insertRow(db, 'ride', { id: 'ride_here' })
  await insertRow(db, 'ride', { id: 'ride_away', samples_fetched: 0 })
  await insertRow(db, 'workout', { id: 'wo_catalog', source_key: 'a' })
  await insertRow(db, 'workout', { id: 'wo_own', source_key: 'b', owner_id: 'usr_a' })
  await insertRow(db, 'settings', { key: 'athlete.ftpWatts', value: '250' })
  await insertRow(db, 'settings', { key: 'ui.weekZoom', value: '1' })
  await insertRow(db, 'device', { id: 'dev_a' })
  expect(await queued()).toEqual([])

  await attachSyncUser(db, 'usr_a')
  expect(await queued()).toEqual(['athlete usr_a', 'ride ride_here', 'workout wo_own'])
  await setSyncState(db, syncStateKeys.riderCursor, '7')
  await setSyncState(db, syncStateKeys.catalogCursor, '9')

  await attachSyncUser(db, 'usr_b')
  expect(await queued()).toEqual([])
  expect(await Promise.all(['ride', 'workout', 'settings', 'device'].map(count))).toEqual([0, 1, 1, 1])
  const states = [
    syncStateKeys.userId,
    syncStateKeys.riderCursor,
    syncStateKeys.catalogCursor,
    syncStateKeys.applying,
  ]
  expect(await Promise.all(states.map((key) => getSyncState(db, key)))).toEqual([
    'usr_b',
    undefined,
    '9',
    undefined,
  ])
})

it('of all tables, those alone keep their rows for another user that are not a rider’s', async () => {
  const tables = await db.query(
    "SELECT name FROM sqlite_schema WHERE type = 'table' AND name NOT LIKE 'sqlite_%' ORDER BY name",
  )
  const names = tables.map(({ name }) => String(name))
  expect(Object.keys(accountTables).toSorted()).toEqual(names)
  await attachSyncUser(db, 'usr_a')
  await db.execute('PRAGMA foreign_keys = OFF')
  for (const name of names) {
    if (name === 'sync_state') continue
    await insertRow(db, name, name === 'workout' ? { owner_id: 'usr_a' } : {})
  }
  await db.execute('PRAGMA foreign_keys = ON')
  await attachSyncUser(db, 'usr_b')
  const kept: string[] = []
  for (const name of names) if ((await count(name)) > 0) kept.push(name)
  const library = ['plan', 'plan_category', 'plan_item', 'plan_week']
  const computer = ['device', 'folder_arrival', 'folder_file', 'schema_version', 'settings', 'sync_state']
  expect(kept).toEqual([...library, ...computer].toSorted())
})

it('a change made while an entry is sent goes up by itself, and data of the server never does', async () => {
  await attachSyncUser(db, 'usr_a')
  const outbox = createOutbox(db)
  await insertRow(db, 'goal', { id: 'gol_a' })
  const [sent] = await outbox.next(1)
  if (!sent) throw new Error('Nothing was queued.')
  await expect.poll(() => Date.now()).toBeGreaterThan(Date.parse(sent.queuedAt))
  await db.execute("UPDATE goal SET name = 'Later' WHERE id = 'gol_a'")
  await outbox.settle(sent)
  expect(await outbox.count()).toBe(1)

  for (let attempt = 0; attempt < 5; attempt += 1) {
    for (const entry of await outbox.next(1)) await outbox.fail(entry, 'No')
  }
  expect([await outbox.next(1), await outbox.count()]).toEqual([[], 1])
  expect(await outbox.stuck()).toMatchObject([{ rowId: 'gol_a', attempts: 5, lastError: 'No' }])
  await db.execute("DELETE FROM goal WHERE id = 'gol_a'")
  expect(await outbox.next(1)).toMatchObject([{ op: 'delete', attempts: 0 }])

  await withApplyingFlag(db, (handle) => insertRow(handle, 'goal', { id: 'gol_b' }))
  const failing = withApplyingFlag(db, async (handle) => {
    await insertRow(handle, 'goal', { id: 'gol_c' })
    throw new Error('Unreadable')
  })
  await expect(failing).rejects.toThrow('Unreadable')
  expect([await outbox.count(), await count('goal'), await getSyncState(db, 'applying')]).toEqual([
    1,
    1,
    undefined,
  ])
})
