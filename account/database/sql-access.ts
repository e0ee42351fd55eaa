import { setTimeout as wait } from 'node:timers/promises'
import { serialQueue } from '#core/base/serial-queue.ts'

export type SqlValue = string | number | null
export type SqlRow = Readonly<Record<string, SqlValue>>

/** The three operations on the account's database that every store is written against. */
export interface SqlAccess {
  /** With parameters, even an empty list, one prepared statement; without, a text of any number of them. */
  execute(sql: string, params?: readonly SqlValue[]): Promise<void>
  query(sql: string, params?: readonly SqlValue[]): Promise<readonly SqlRow[]>
  /**
   * Inside the work only the handle may be used: a call on the outer object waits for the transaction to end,
   * which waits for the work.
   */
  transaction<T>(work: (handle: TransactionHandle) => Promise<T>): Promise<T>
}

/** `SqlAccess` inside a transaction: nothing queues, and a transaction within becomes a savepoint. */
export type TransactionHandle = SqlAccess

export interface SqlConnection {
  exec(sql: string): void
  run(sql: string, params: readonly SqlValue[]): void
  all(sql: string, params: readonly SqlValue[]): readonly SqlRow[]
  isInTransaction(): boolean
  /** Whether a statement failed only because another process is writing. It has changed nothing then. */
  isBusy(error: unknown): boolean
  close(): void
}

export interface AccountDatabase extends SqlAccess {
  /** Waits for the calls before it. */
  close(): Promise<void>
}

/** How long another process may hold the database before a call fails. */
const longestWaitMs = 5_000
const retryMs = 25

/** Runs every call in order on one connection, so that no foreign statement lands inside a transaction. */
export function createSqlAccess(connection: SqlConnection): AccountDatabase {
  const inTurn = serialQueue()
  let savepoints = 0

  const execute = (sql: string, params?: readonly SqlValue[]) =>
    params ? connection.run(sql, params) : connection.exec(sql)

  /** Why SQLite undid the whole open transaction by itself, as it does when the disk is full. */
  let undone: { readonly by: unknown } | undefined

  /** After that, a statement would be stored on its own: whoever goes on over the failure fails with it again. */
  const inside = <T>(call: () => T): T => {
    if (undone) throw undone.by
    try {
      return call()
    } catch (error) {
      if (!connection.isInTransaction()) undone = { by: error }
      throw error
    }
  }

  const handle: TransactionHandle = {
    execute: async (sql, params) => inside(() => execute(sql, params)),
    query: async (sql, params = []) => inside(() => connection.all(sql, params)),
    async transaction(work) {
      savepoints += 1
      const name = `sp_${savepoints}`
      inside(() => connection.exec(`SAVEPOINT ${name}`))
      return settle(work, {
        commit: () => inside(() => connection.exec(`RELEASE ${name}`)),
        rollBack: () => connection.exec(`ROLLBACK TO ${name}; RELEASE ${name}`),
      })
    },
  }

  /** While another process writes, this one goes on with all else. */
  const whenFree = async <T>(call: () => T): Promise<T> => {
    const end = performance.now() + longestWaitMs
    for (;;) {
      try {
        return call()
      } catch (error) {
        if (!connection.isBusy(error) || performance.now() > end) throw error
      }
      await wait(retryMs)
    }
  }

  const settle = async <T>(
    work: (handle: TransactionHandle) => Promise<T>,
    end: { readonly commit: () => void; readonly rollBack: () => void },
  ): Promise<T> => {
    try {
      const result = await work(handle)
      end.commit()
      return result
    } catch (error) {
      try {
        end.rollBack()
      } catch {
        // SQLite has rolled back by itself (a full disk, for one); the first error is the one that tells why
      }
      throw error
    }
  }

  const transaction = <T>(work: (handle: TransactionHandle) => Promise<T>): Promise<T> =>
    inTurn(async () => {
      // takes the write lock at once: a read that turns into a write later fails without any waiting
      // when the other process has written in between
      await whenFree(() => connection.exec('BEGIN IMMEDIATE'))
      undone = undefined
      return settle(work, {
        commit: () => inside(() => connection.exec('COMMIT')),
        rollBack: () => connection.exec('ROLLBACK'),
      })
    })

  return {
    execute: (sql, params) =>
      // of several statements the first may be stored when the next one has to wait
      params === undefined && severalStatements.test(sql)
        ? transaction((inner) => inner.execute(sql))
        : inTurn(() => whenFree(() => execute(sql, params))),
    query: (sql, params = []) => inTurn(() => whenFree(() => connection.all(sql, params))),
    transaction,
    close: () => inTurn(() => connection.close()),
  }
}

const severalStatements = /;\s*\S/
