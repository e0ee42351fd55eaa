import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { expect, it } from 'vitest'
import { openTestDatabase, testFolder } from '../testing/test-database.ts'
import { openAccountDatabase } from './open-database.ts'
import { createSettingsStore } from './settings-store.ts'

const names = async (db: Awaited<ReturnType<typeof openTestDatabase>>) =>
  (await db.query('SELECT name FROM t ORDER BY name')).map(({ name }) => name).join(' ')

it('runs calls in order, whatever becomes of those before, and none inside an open transaction', async () => {
  const db = await openTestDatabase()
  const failed = expect(db.execute('NONSENSE')).rejects.toThrow('syntax error')
  await db.execute('CREATE TABLE t (name TEXT); INSERT INTO t VALUES (NULL);')
  await failed
  let finish = () => {}
  const waiting = new Promise<void>((resolve) => {
    finish = resolve
  })
  const transaction = db.transaction(async (handle) => {
    await handle.execute('INSERT INTO t VALUES (?)', ['inside'])
    await waiting
    await handle.execute('DELETE FROM t')
  })
  const after = db.execute("INSERT INTO t VALUES ('after')")
  finish()
  await Promise.all([transaction, after])
  expect(await names(db)).toBe('after')
})

it('undoes a nested transaction alone when the outer one goes on without it', async () => {
  const db = await openTestDatabase()
  await db.execute('CREATE TABLE t (name TEXT)')
  const add = (name: string) => ['INSERT INTO t VALUES (?)', [name]] as const
  await db.transaction(async (outer) => {
    await outer.execute(...add('outer'))
    const inner = outer.transaction(async (handle) => {
      await handle.execute(...add('inner'))
      throw new Error('no')
    })
    await expect(inner).rejects.toThrow('no')
    await outer.transaction((handle) => handle.execute(...add('second')))
  })
  expect(await names(db)).toBe('outer second')
  const whole = db.transaction(async (handle) => {
    await handle.execute(...add('lost'))
    throw new Error('all of it')
  })
  await expect(whole).rejects.toThrow('all of it')
  expect(await names(db)).toBe('outer second')
})

it('stores nothing of a transaction that a full disk undid, whoever goes on over the failure', async () => {
  const db = await openTestDatabase()
  await db.execute('CREATE TABLE t (name TEXT)')
  const [size] = await db.query('PRAGMA page_count')
  await db.execute(`PRAGMA max_page_count = ${Number(size?.page_count) + 5}`)
  const add = (name: string) => ['INSERT INTO t VALUES (?)', [name]] as const
  const carriesOn = db.transaction(async (outer) => {
    await outer.execute(...add('first'))
    await outer.transaction((inner) => inner.execute(...add('x'.repeat(1e6)))).catch(() => undefined)
    await outer.execute(...add('last')).catch(() => undefined)
  })
  await expect(carriesOn).rejects.toThrow('database or disk is full')
  expect(await names(db)).toBe('')
  await db.transaction((handle) => handle.execute(...add('next')))
  expect(await names(db)).toBe('next')
})

it('keeps settings as JSON and reads a damaged one as absent', async () => {
  const db = await openTestDatabase()
  const unreadable: string[] = []
  const { stored } = createSettingsStore(db, { onUnreadable: (key) => unreadable.push(key) })
  await stored.set('a', { b: [1] })
  await stored.set('a', null)
  expect(await stored.get('a')).toBeNull()
  await db.execute("UPDATE settings SET value = '{'")
  expect(await stored.get('a')).toBeUndefined()
  expect(unreadable).toEqual(['a'])
  await expect(stored.set('a', undefined)).rejects.toThrow('no value')
})

it('goes on with all else while another program holds the database', async () => {
  const path = join(testFolder(), 'usr_1.db')
  const [db, other] = [openAccountDatabase(path), openAccountDatabase(path)]
  await db.execute('CREATE TABLE t (name TEXT)')
  const holding = other.transaction(async (handle) => {
    await handle.execute('INSERT INTO t VALUES (?)', ['other'])
    await wait(500)
  })
  await wait(10)

  let turns = 0
  const watch = setInterval(() => {
    turns += 1
  }, 10)
  const writes = [
    db.execute("INSERT INTO t VALUES ('a')"),
    db.execute("INSERT INTO t VALUES ('b'); UPDATE t SET name = upper(name);"),
    db.transaction((handle) => handle.execute('INSERT INTO t VALUES (?)', ['c'])),
  ]
  await Promise.all([holding, ...writes])
  clearInterval(watch)
  expect(await db.query('SELECT name FROM t')).toEqual(['OTHER', 'A', 'B', 'c'].map((name) => ({ name })))
  expect(turns).toBeGreaterThan(5)
  await Promise.all([db.close(), other.close()])
})
