import type { EntityId } from '#core/base/ids.ts'
import { observable, type ReadableValue } from '#core/base/observable-value.ts'
import type { RideSamples } from '#core/contract/records/ride-views.ts'
import type { SyncStatus } from '#core/contract/records/session-state.ts'
import type { SqlAccess } from '../database/sql-access.ts'
import { createOutbox } from './outbox.ts'

export type PulledWork = () => Promise<readonly string[]>

/** What an account's data needs of its sync with the server. */
export interface AccountSync {
  readonly status: ReadableValue<SyncStatus>
  syncNow(): Promise<void>
  /** Syncs, and tells whether all changes of the server came in. */
  pullNow(): Promise<boolean>
  /** All that the server has of this account has been here once: only now is it known which rides are new. */
  readonly firstPull: ReadableValue<boolean>
  /**
   * Does work that has to know what the account holds, as part of the next pull: before anybody is told that the
   * account has arrived. The work tells the entities of which it wrote rows; what fails is tried again.
   */
  afterNextPull(work: PulledWork): void
  /** How many changes wait to be sent. */
  pendingCount(): Promise<number>
  start(): void
  /** Something changed: sync soon. */
  poke(): void
  /** The computer woke up or the rider signed in again: sync at once. */
  wake(): void
  stop(): Promise<void>
  /** A ride whose samples are here was opened, so they are worth keeping. */
  openedRide(id: EntityId): Promise<void>
  fetchRideSamples(id: EntityId): Promise<RideSamples>
}

/** The sync of an account that lives on this computer alone: its changes wait for a server to send them to. */
export function createLocalSync(db: SqlAccess): AccountSync {
  return {
    status: observable<SyncStatus>({ state: 'signedOut' }),
    syncNow: async () => {},
    pullNow: async () => true,
    firstPull: observable(true),
    afterNextPull() {},
    pendingCount: createOutbox(db).count,
    start() {},
    poke() {},
    wake() {},
    stop: async () => {},
    openedRide: async () => {},
    async fetchRideSamples() {
      throw new Error('The data for this ride isn’t here yet. Try again in a moment.')
    },
  }
}
