import { join } from 'node:path'
import { onTestFinished } from 'vitest'
import { instantOf } from '#core/base/days.ts'
import { systemScheduler } from '#core/base/scheduler.ts'
import type { SyncStatus } from '#core/contract/records/session-state.ts'
import { type AccountDatabase, openAccountDatabase } from '../../database/open-database.ts'
import { createRideStore, type RideStore } from '../../rides/ride-store.ts'
import type { Connection, SyncServer } from '../../testing/sync-server.ts'
import { testFolder } from '../../testing/test-database.ts'
import { type AccountData, openAccountData } from '../account-data.ts'
import type { ImportSetup } from '../account-imports.ts'

export interface Computer extends AccountData {
  readonly db: AccountDatabase
  readonly rides: RideStore
  readonly line: Connection
  readonly log: readonly string[]
  readonly statuses: readonly SyncStatus[]
  /** What the page was told to read again. */
  readonly applied: AccountData['applied']
  /** As if the process had ended: whatever it was doing stays undone. */
  kill(): Promise<void>
}

export interface ComputerOptions {
  /** Of an earlier run, which kept its data. */
  readonly folder?: string
  readonly version?: string
  readonly online?: boolean
  readonly now?: () => number
  readonly imports?: ImportSetup
}

/** One of the rider's computers, signed in and with a line and a clock of its own. It syncs when it is told to. */
export async function openComputer(
  server: SyncServer,
  email: string,
  { folder = testFolder(), version = '1', online = true, now = Date.now, imports }: ComputerOptions = {},
): Promise<Computer> {
  const line = server.connect(email)
  line.online = online
  const db = openAccountDatabase(join(folder, `${line.user.id}.db`))
  const log: string[] = []
  const statuses: SyncStatus[] = []
  const data = await openAccountData({
    db,
    user: line.user,
    api: line.api,
    secrets: { get: async () => undefined, set: async () => {}, delete: async () => {} },
    emit: {
      sync: (status) => statuses.push(status),
      applied: () => {},
      workoutLibrary: () => {},
      planLibrary: () => {},
      scheduleActive: () => {},
      import: () => {},
      folder: () => {},
    },
    version,
    imports,
    log: (...words) => log.push(words.join(' ')),
    now: () => instantOf(now()),
    scheduler: { ...systemScheduler, after: () => () => {} },
  })
  let isOpen = true
  const end = async (stop: () => Promise<void>) => {
    if (!isOpen) return
    isOpen = false
    await stop()
    await db.close()
  }
  onTestFinished(() => end(data.close))
  return {
    ...data,
    db,
    rides: createRideStore({ db }),
    line,
    log,
    statuses,
    close: () => end(data.close),
    kill: () => end(async () => {}),
  }
}
