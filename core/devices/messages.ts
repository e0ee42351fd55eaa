import * as z from 'zod/mini'
import type { FailureDescription } from '../base/failure.ts'
import { flag, type Infer, number, oneOf, optional, record, text, whole } from '../contract/records/fields.ts'
import {
  type AdapterState,
  type ButtonPress,
  type ByteLogEntry,
  buttonMoves,
  controllerButtons,
  type DiscoveredDevice,
  deviceRoles,
  type LiveFrame,
  type PairedDevice,
  type SimulatedPedaling,
  type SpinDownSession,
  type TrainerState,
  type ZeroOffsetResult,
} from './records.ts'

const deviceId = text(256, 1)

/** What the page may ask of the device service: the one list, from which types, checks and handlers follow. */
export const DeviceRequest = z.discriminatedUnion('name', [
  record({ name: z.literal('pair'), deviceId }),
  record({ name: z.literal('cancelPair'), deviceId }),
  record({ name: z.literal('forget'), deviceId }),
  record({ name: z.literal('reconnect'), deviceId }),
  record({ name: z.literal('setRole'), deviceId, role: oneOf(deviceRoles), enabled: flag }),
  record({ name: z.literal('setErgTarget'), watts: number(), easeIn: optional(flag) }),
  record({ name: z.literal('setStallRelease'), answer: flag }),
  record({ name: z.literal('setResistance'), level: number(), emulate: optional(flag) }),
  record({ name: z.literal('stopTrainer') }),
  record({ name: z.literal('startSpinDown'), deviceId }),
  record({ name: z.literal('cancelSpinDown'), deviceId }),
  record({ name: z.literal('zeroOffset'), deviceId }),
  record({ name: z.literal('readByteLog') }),
  record({ name: z.literal('simulateDropout'), deviceId, offlineMs: number(0, 600_000) }),
  record({
    name: z.literal('simulateButton'),
    deviceId,
    button: oneOf(controllerButtons),
    action: oneOf(buttonMoves),
  }),
  record({ name: z.literal('setSimulatedCadence'), rpm: number(0, 150) }),
])
export type DeviceRequest = Infer<typeof DeviceRequest>

const rideFlags = { stallRelease: optional(flag), experiencedRider: optional(flag) }
const RideFlags = record(rideFlags)
/** What a ride says about letting go of the load when the rider stalls. */
export type RideFlags = Infer<typeof RideFlags>

export const requestId = whole(1)

export const PageDeviceCommand = z.discriminatedUnion('type', [
  record({ type: z.literal('hello') }),
  record({ type: z.literal('startScan') }),
  record({ type: z.literal('stopScan') }),
  record({ type: z.literal('setRideActive'), active: flag, ...rideFlags }),
  record({ type: z.literal('setDevicesOpen'), open: flag }),
  record({ type: z.literal('request'), requestId, request: DeviceRequest }),
])
export type PageDeviceCommand = Infer<typeof PageDeviceCommand>

/** `rendererGone` comes from the main process alone: the page cannot tell that it is gone. */
export type DeviceCommand = PageDeviceCommand | { readonly type: 'rendererGone' }

export type DeviceRequestName = DeviceRequest['name']

/** Each request by its name. */
export type DeviceRequests = { readonly [Request in DeviceRequest as Request['name']]: Request }

interface AnswersWithValue {
  readonly zeroOffset: ZeroOffsetResult
  readonly readByteLog: readonly ByteLogEntry[]
}

/** What a successful request of this name answers; most answer nothing. */
export type DeviceAnswer<Name extends DeviceRequestName> = Name extends keyof AnswersWithValue
  ? Promise<AnswersWithValue[Name]>
  : Promise<void>

export type DeviceResponse = { readonly type: 'response'; readonly requestId: number } & (
  | { readonly ok: true; readonly value?: AnswersWithValue[keyof AnswersWithValue] }
  | { readonly ok: false; readonly error: string }
)

/** What the device service tells the page. Each state comes whole, never as a difference. */
export type DeviceEvent =
  | { readonly type: 'adapterState'; readonly state: AdapterState }
  | { readonly type: 'scanning'; readonly scanning: boolean }
  | { readonly type: 'discovered'; readonly devices: readonly DiscoveredDevice[] }
  | { readonly type: 'paired'; readonly devices: readonly PairedDevice[] }
  | { readonly type: 'trainer'; readonly state: TrainerState }
  | { readonly type: 'simulated'; readonly simulated: boolean }
  | { readonly type: 'simulatedPedaling'; readonly pedaling?: SimulatedPedaling }
  | { readonly type: 'frame'; readonly frame?: LiveFrame }
  | { readonly type: 'spinDown'; readonly session?: SpinDownSession }
  | { readonly type: 'button'; readonly press: ButtonPress }
  | DeviceResponse

/** From the main process to the page: the device service ended, and is started again unless `permanent`. */
export interface HostDownMessage {
  readonly type: 'hostDown'
  readonly permanent: boolean
  /** The system ended it, as it may not use Bluetooth. */
  readonly isBlocked?: boolean
}

/** From the main process to the service: the computer goes to sleep or woke up. */
export interface PowerMessage {
  readonly type: 'power'
  readonly power: 'sleep' | 'wake'
}

/** From the main process to the service: let go of every device and exit. */
interface ShutdownMessage {
  readonly type: 'shutdown'
}

/** From the service to the main process, never to the page. */
export interface BleCrashMessage {
  readonly type: 'bleCrash'
  readonly name: 'crash' | 'unhandled-rejection'
  readonly crash: FailureDescription
}

export type MessageToDeviceService = DeviceCommand | PowerMessage | ShutdownMessage
export type MessageFromDeviceService = DeviceEvent | BleCrashMessage
export type MessageToPage = DeviceEvent | HostDownMessage
