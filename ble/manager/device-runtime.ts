import type { Unsubscribe } from '#core/base/observable-value.ts'
import { type EachField, present } from '#core/base/present.ts'
import type { Cancel } from '#core/base/scheduler.ts'
import type {
  ControllerSide,
  DeviceConnection,
  DeviceInfo,
  DeviceRecord,
  DropoutRecord,
  PairedDevice,
  PeripheralId,
} from '#core/devices/records.ts'
import { isPuck, kindsFromCapabilities } from '#core/devices/roles.ts'
import type { DriverSet } from '../drivers/driver-set.ts'
import type { TrainerDriverStatus } from '../drivers/sensor-event.ts'
import type { GattConnection } from '../transport/transport.ts'
import { type LinkHeard, nothingHeard } from './link-heard.ts'

/** A dropout that lasts: the device has not been heard again yet. */
type OpenDropout = Omit<DropoutRecord, 'startedAt' | 'gapMs' | 'recovered'> & { readonly heardAt: number }

/** One paired device, or one being paired, as long as the process runs. */
export interface DeviceRuntime {
  readonly id: PeripheralId
  record: DeviceRecord
  info: DeviceInfo
  readonly advertisedSide: ControllerSide | undefined
  state: DeviceConnection
  note: string | undefined
  /** Raised by every connect and every teardown: what belongs to an older one changes nothing any more. */
  generation: number
  connection: GattConnection | undefined
  driverSet: DriverSet | undefined
  trainerStatus: TrainerDriverStatus | undefined
  listeners: readonly Unsubscribe[]
  heard: LinkHeard
  connecting: { readonly generation: number; readonly promise: Promise<void> } | undefined
  abortConnect: (() => void) | undefined
  /** Attempts since the last success. */
  attempt: number
  disconnectedSince: number | undefined
  /** What the trainer said to the last attempt, as a sentence. */
  refusal: string | undefined
  cancelRetry: Cancel | undefined
  away: OpenDropout | undefined
  lastDropout: DropoutRecord | undefined
  /** Forgotten, its pairing cancelled, or the manager disposed. */
  removed: boolean
}

export function createDeviceRuntime(
  record: DeviceRecord,
  state: DeviceConnection,
  advertisedSide?: ControllerSide,
): DeviceRuntime {
  const { manufacturer, model, firmware } = record
  return {
    id: record.peripheralId,
    record,
    info: present({ manufacturer, model, firmware }),
    advertisedSide,
    state,
    note: undefined,
    generation: 0,
    connection: undefined,
    driverSet: undefined,
    trainerStatus: undefined,
    listeners: [],
    heard: nothingHeard(),
    connecting: undefined,
    abortConnect: undefined,
    attempt: 0,
    disconnectedSince: undefined,
    refusal: undefined,
    cancelRetry: undefined,
    away: undefined,
    lastDropout: undefined,
    removed: false,
  }
}

export function isController({ record }: Pick<DeviceRuntime, 'record'>): boolean {
  return isPuck({ kinds: kindsFromCapabilities(record.capabilities) })
}

/** One could take the other's place. The two pucks of a controller are no match for each other. */
export function isSameKind(one: DeviceRuntime, other: DeviceRuntime): boolean {
  const kindOf = ({ record }: DeviceRuntime) => kindsFromCapabilities(record.capabilities)[0]
  return kindOf(one) === kindOf(other) && sideOf(one) === sideOf(other)
}

export function sideOf({ record, advertisedSide }: DeviceRuntime): ControllerSide | undefined {
  const side = record.capabilities.controller?.side
  return side === 'left' || side === 'right' ? side : advertisedSide
}

export function isConnecting({ connecting, generation }: DeviceRuntime): boolean {
  return connecting?.generation === generation
}

/** Connected, on its way there, or waiting to try again. */
export function isBusy(runtime: DeviceRuntime): boolean {
  const isResting = runtime.state === 'idle' || runtime.state === 'disconnected'
  return !isResting || runtime.cancelRetry !== undefined || isConnecting(runtime)
}

export function pairedDeviceOf(runtime: DeviceRuntime): PairedDevice {
  const { record, info, state, note, refusal, disconnectedSince, lastDropout } = runtime
  return present({
    id: runtime.id,
    name: record.name,
    kinds: kindsFromCapabilities(record.capabilities),
    capabilities: record.capabilities,
    info,
    roles: record.roles,
    connection: state,
    connectionNote: note,
    refusal: state === 'reconnecting' ? refusal : undefined,
    disconnectedSince: state === 'connected' ? undefined : disconnectedSince,
    lastConnectedAt: record.lastSeenAt,
    calibratedAt: record.calibratedAt,
    coastDownMs: record.coastDownMs,
    previousCoastDownMs: record.previousCoastDownMs,
    lastDropout,
  } satisfies EachField<PairedDevice>)
}
