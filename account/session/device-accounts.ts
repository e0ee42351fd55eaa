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
  remove(device: DeviceAccount): Promise<void>
}

interface DeviceAccountsOptions {
  readonly storage: DeviceAccountFiles
  readonly installId: EntityId
  readonly accountSignedInBefore: boolean
  readonly now?: () => Instant
}

interface Marker {
  readonly device: DeviceAccount
  readonly into?: Omit<DeviceHandOver, 'device'> & { readonly userId: EntityId }
}

export function createDeviceAccounts({
  storage,
  installId,
  accountSignedInBefore,
  now = () => instantOf(Date.now()),
}: DeviceAccountsOptions): DeviceAccounts {
  const readMarker = async () => parseMarker(await storage.readMarker())
  const write = async ({ device, into }: Marker) => {
    await storage.writeMarker(`${JSON.stringify({ ...device, ...(into ? { into } : {}) })}\n`)
    return device
  }
  const withoutHandOver = ({ device, into }: Marker) => (into ? write({ device }) : device)

  return {
    async open() {
      const marker = await readMarker()
      if (marker && (await storage.hasDatabase(marker.device.id))) return withoutHandOver(marker)
      const lost = marker ? undefined : await storage.newestDeviceAccount()
      if (lost) return write({ device: { id: lost, installId, createdAt: now() } })
      if (accountSignedInBefore || (await storage.anAccountsDatabase())) return undefined
      if (marker) return withoutHandOver(marker)
      return write({ device: { id: newId('deviceAccount'), installId, createdAt: now() } })
    },
    async handingOver({ device, ...how }, userId) {
      await write({ device, into: { userId, ...how } })
    },
    async pending(userId) {
      const marker = await readMarker()
      if (marker?.into?.userId !== userId) return undefined
      const { userId: _, ...how } = marker.into
      return { device: marker.device, ...how }
    },
    async cancelHandOver() {
      const marker = await readMarker()
      if (marker) await withoutHandOver(marker)
    },
    hasDatabase: (device) => storage.hasDatabase(device.id),
    databasePath: (device) => storage.databasePath(device.id),
    name: (device, userId) => storage.move(device.id, userId),
    unname: (device, userId) => storage.move(userId, device.id),
    forget: () => storage.removeMarker(),
    async remove(device) {
      await storage.remove(device.id)
      await storage.removeMarker()
    },
  }
}

function parseMarker(text: string | undefined): Marker | undefined {
  if (text === undefined) return undefined
  try {
    const { id, installId, createdAt, into } = recordOf(JSON.parse(text)) ?? {}
    if (typeof id !== 'string' || typeof installId !== 'string' || typeof createdAt !== 'string')
      return undefined
    if (!isAccountId(id)) return undefined
    return { device: { id, installId, createdAt }, ...handOverOf(into) }
  } catch {
    return undefined
  }
}

function handOverOf(value: unknown): Pick<Marker, 'into'> {
  const { userId, named, rides } = recordOf(value) ?? {}
  if (typeof userId !== 'string' || typeof named !== 'boolean') return {}
  return { into: { userId, named, ...(rides === false ? { rides } : {}) } }
}
