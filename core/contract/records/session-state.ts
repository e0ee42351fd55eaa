import type { EntityId } from '../../base/ids.ts'
import type { AccountUser } from './sign-in-records.ts'

/** Data kept on this computer alone, without an account. */
export interface DeviceAccount {
  readonly id: EntityId
  readonly installId: EntityId
  readonly createdAt: string
}

export type LapseReason = 'expired' | 'revoked'

export type EmailSignInStep =
  | {
      readonly step: 'sent'
      readonly email: string
      /** The e-mail gives the device account a name, rather than signing in to another one. */
      readonly naming: boolean
      readonly expiresAt: string
      readonly taken?: true
      readonly confirming?: true
      readonly linkError?: string
    }
  | { readonly step: 'stray'; readonly linkError: string }

export type SessionState =
  | { readonly state: 'loading' }
  | {
      readonly state: 'device'
      readonly device: DeviceAccount
      readonly emailSignIn?: EmailSignInStep
    }
  | {
      readonly state: 'signedIn'
      readonly user: AccountUser
      readonly lapsed?: LapseReason
      readonly lapsedAt?: string
      readonly emailSignIn?: EmailSignInStep
    }
  | {
      readonly state: 'signedOut'
      /** The last account's e-mail, to offer it again. */
      readonly email?: string
      readonly expired?: true
      readonly emailSignIn?: EmailSignInStep
    }

export type SyncStatus =
  | { readonly state: 'signedOut' }
  | { readonly state: 'syncing'; readonly phase: 'push' | 'pull'; readonly lastSyncedAt?: string }
  | {
      readonly state: 'syncing'
      readonly phase: 'catalog'
      readonly done?: number
      readonly total?: number
      readonly lastSyncedAt?: string
    }
  | { readonly state: 'idle' | 'offline' | 'needsSignIn'; readonly lastSyncedAt?: string }
  | { readonly state: 'error'; readonly message: string; readonly lastSyncedAt?: string }

export type LibraryImportStatus =
  | { readonly state: 'idle' }
  | { readonly state: 'importing'; readonly scanned: number; readonly total: number }
  | {
      readonly state: 'ready'
      readonly scanned: number
      readonly added: number
      readonly updated: number
      readonly failed: number
      readonly finishedAt: string
    }
  | { readonly state: 'failed'; readonly message: string; readonly finishedAt: string }

export type ImportSiteId = 'trainerroad' | 'zwift'

export interface FailedImport {
  readonly label: string
  readonly reason: string
}

export type FinishedSiteImport = { readonly source: ImportSiteId; readonly finishedAt: string } & (
  | {
      readonly state: 'ready'
      readonly added: number
      readonly present: number
      readonly failed: readonly FailedImport[]
    }
  | { readonly state: 'stopped'; readonly done: number; readonly total: number }
  | {
      readonly state: 'failed'
      readonly kind: 'signed-out' | 'slow-down' | 'unreachable' | 'changed' | 'other'
      readonly message: string
      readonly done: number
      readonly total: number
    }
)

export type SiteImportStatus =
  | { readonly state: 'idle' }
  | { readonly state: 'signing-in'; readonly source: ImportSiteId | 'strava'; readonly host?: string }
  | { readonly state: 'listing'; readonly source: ImportSiteId; readonly found: number }
  | {
      readonly state: 'importing'
      readonly source: ImportSiteId
      readonly done: number
      readonly total: number
      readonly skipped: number
      readonly added: number
      readonly startedAt: string
      /** Year and month of the ride that the import has reached, such as 2026-05. */
      readonly reached?: string
      readonly pausedUntil?: string
    }
  | FinishedSiteImport

/** One file, or one ride of an archive, that came in through the watched folder. */
export interface FolderArrival {
  readonly id: string
  readonly name: string
  readonly kind: 'ride' | 'workout'
  readonly at: string
  readonly batchId: string
  readonly outcome: 'added' | 'present' | 'skipped' | 'undone'
  readonly rideId?: EntityId
  readonly startedAt?: string
  readonly workoutId?: EntityId
  readonly workoutName?: string
  /** Why a ride was passed over, in words for the rider. */
  readonly reason?: string
}

export interface ArrivalBatch {
  readonly id: string
  readonly at: string
  readonly total: number
  readonly rides: number
  readonly workouts: number
  readonly present: number
  readonly skipped: number
  /** The batch's two oldest arrivals. */
  readonly first: readonly FolderArrival[]
}

export interface FolderStatus {
  readonly watching: boolean
  /** The folder's path, with "~" for the home folder. */
  readonly folder: string
  readonly zwift?: { readonly watching: boolean }
  /** How many files lay in the folder before it was watched and wait to be brought in. */
  readonly backlog: number
  /** The five newest batches, newest first. */
  readonly batches: readonly ArrivalBatch[]
}
