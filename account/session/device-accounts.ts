import { type Instant, instantOf } from '#core/base/days.ts'
import { type EntityId, newId } from '#core/base/ids.ts'
import { recordOf } from '#core/base/unknown-values.ts'
import type { DeviceAccount } from '#core/contract/records/session-state.ts'
import { isAccountId } from './account-files.ts'
import type { DeviceAccountFiles } from './device-account-files.ts'

/** A device account on its way into a user's. */
export interface DeviceHandOver {
  readonly device: DeviceAccount
  /** It becomes that user's account, rather than giving its rides to one that exists. */
  readonly named: boolean
  /** The rider left the rides behind. */
  readonly rides?: false
}

/** The account that keeps a rider's data before there is a sign-in, and what becomes of it. */
export interface DeviceAccounts {
  /** The device account to open, or nothing where riders sign in. */
  open(): Promise<DeviceAccount | undefined>
  /** Notes a hand-over before it begins, so that one that was cut short is finished at the next start. */
  handingOver(handOver: DeviceHandOver, userId: EntityId): Promise<void>
  pending(userId: EntityId): Promise<DeviceHandOver | undefined>
  cancelHandOver(): Promise<void>
  hasDatabase(device: DeviceAccount): Promise<boolean>
  databasePath(device: DeviceAccount): string
  name(device: DeviceAccount, userId: EntityId): Promise<void>
  unname(device: DeviceAccount, userId: EntityId): Promise<void>
  forget(): Promise<void>
  /** With its sign-ins, the user's account goes on with the imports from training sites. */
  copySites(device: DeviceAccount, userId: EntityId): Promise<void>
  remove(device: DeviceAccount): Promise<void>
}

interface DeviceAccountsOptions {
  readonly storage: DeviceAccountFiles
  readonly installId: EntityId
  readonly accountSignedInBefore: boolean
  readonly now?: () => Instant
}

/** To start anew over a file that something has emptied would hide that. It is told like any damaged database. */
class EmptiedDatabaseError extends Error {
  override readonly name = 'EmptiedDatabaseError'
  readonly code = 'SQLITE_NOTADB'
}

interface Marker {
  readonly device: DeviceAccount
  /** The account was opened again with data in it. */
  readonly inUse?: true
  readonly into?: (Omit<DeviceHandOver, 'device'> & { readonly userId: EntityId }) | undefined
}

export function createDeviceAccounts({
  storage,
  installId,
  accountSignedInBefore,
  now = () => instantOf(Date.now()),
}: DeviceAccountsOptions): DeviceAccounts {
  const readMarker = async () => parseMarker(await storage.readMarker())
  const write = async ({ device, ...more }: Marker) => {
    await storage.writeMarker(`${JSON.stringify({ ...device, ...more })}\n`)
    return device
  }

  return {
    async open() {
      const marker = await readMarker()
      const state = marker && (await storage.databaseState(marker.device.id))
      if (marker && state === 'written') {
        // the session may only be locked away for now: at its next start the hand-over brings what was added meanwhile.
        // One that was to leave the rides behind would remove that with them
        const into = marker.into?.rides === false ? undefined : marker.into
        return marker.inUse && into === marker.into ? marker.device : write({ ...marker, inUse: true, into })
      }
      const lost = await storage.newestDeviceAccount()
      if (lost) return write({ device: { id: lost, installId, createdAt: now() } })
      if (marker?.inUse && state === 'empty')
        throw new EmptiedDatabaseError('The file that held the rider’s data is empty.')
      if (accountSignedInBefore || (await storage.anAccountsDatabase())) return undefined
      if (marker) return marker.device
      return write({ device: { id: newId('deviceAccount'), installId, createdAt: now() } })
    },
    async handingOver({ device, ...how }, userId) {
      const inUse = (await readMarker())?.inUse
      await write({ device, ...(inUse ? { inUse } : {}), into: { userId, ...how } })
    },
    async pending(userId) {
      const marker = await readMarker()
      if (marker?.into?.userId !== userId) return undefined
      const { userId: _, ...how } = marker.into
      return { device: marker.device, ...how }
    },
    async cancelHandOver() {
      const marker = await readMarker()
      if (marker?.into) await write({ ...marker, into: undefined })
    },
    hasDatabase: async (device) => (await storage.databaseState(device.id)) !== 'missing',
    databasePath: (device) => storage.databasePath(device.id),
    name: (device, userId) => storage.move(device.id, userId),
    unname: (device, userId) => storage.move(userId, device.id),
    forget: () => storage.removeMarker(),
    copySites: (device, userId) => storage.copySites(device.id, userId),
    async remove(device) {
      await storage.remove(device.id)
      await storage.removeMarker()
    },
  }
}

function parseMarker(text: string | undefined): Marker | undefined {
  if (text === undefined) return undefined
  try {
    const { id, installId, createdAt, inUse, into } = recordOf(JSON.parse(text)) ?? {}
    if (typeof id !== 'string' || typeof installId !== 'string' || typeof createdAt !== 'string')
      return undefined
    if (!isAccountId(id)) return undefined
    const device = { id, installId, createdAt }
    return { device, ...(inUse === true ? { inUse } : {}), ...handOverOf(into) }
  } catch {
    return undefined
  }
}

function handOverOf(value: unknown): Pick<Marker, 'into'> {
  const { userId, named, rides } = recordOf(value) ?? {}
  if (typeof userId !== 'string' || typeof named !== 'boolean') return {}
  return { into: { userId, named, ...(rides === false ? { rides } : {}) } }
}
