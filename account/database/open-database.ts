import Database from 'better-sqlite3'
import { type AccountDatabase, createSqlAccess, type SqlConnection, type SqlRow } from './sql-access.ts'

export type { AccountDatabase }

const pragmas = [
  // for a new file alone: SQLite then knows where the pages of a long text lie, and need not read a ride's samples
  // to get at the columns behind them
  'auto_vacuum = INCREMENTAL',
  'journal_mode = WAL',
  // whoever fills the journal copies it into the file, and holds the process for as long: a megabyte at a time
  'wal_autocheckpoint = 250',
  'foreign_keys = ON',
]
/** Waiting for another process holds this one: short writes are worth it, for longer ones the calls come again. */
const busyMs = 10
/** Lists build their statements from the query, so that the texts are many but not endless. */
const keptStatements = 300

export function openAccountDatabase(path: string): AccountDatabase {
  const database = new Database(path)
  try {
    for (const pragma of pragmas) database.pragma(pragma)
    database.pragma(`busy_timeout = ${busyMs}`)
  } catch (error) {
    database.close()
    throw error
  }
  return createSqlAccess(connectionOf(database))
}

function connectionOf(database: Database.Database): SqlConnection {
  const statements = new Map<string, Database.Statement<unknown[], SqlRow>>()
  const prepared = (sql: string) => {
    const known = statements.get(sql)
    if (known) return known
    if (statements.size >= keptStatements) statements.clear()
    const statement = database.prepare<unknown[], SqlRow>(sql)
    statements.set(sql, statement)
    return statement
  }
  return {
    exec: (sql) => void database.exec(sql),
    run(sql, params) {
      const statement = prepared(sql)
      if (statement.reader) statement.all(...params)
      else statement.run(...params)
    },
    all: (sql, params) => prepared(sql).all(...params),
    isInTransaction: () => database.inTransaction,
    isBusy: (error) => error instanceof Database.SqliteError && error.code.startsWith('SQLITE_BUSY'),
    close: () => void database.close(),
  }
}
