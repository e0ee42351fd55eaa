import type { FailureDescription } from '../base/failure.ts'
import type {
  AdapterState,
  ButtonAction,
  ButtonPress,
  ByteLogEntry,
  ControllerButton,
  DeviceRole,
  DiscoveredDevice,
  LiveFrame,
  PairedDevice,
  PeripheralId,
  SimulatedPedaling,
  SpinDownSession,
  TrainerState,
  ZeroOffsetResult,
} from './records.ts'

/** What a ride says about letting go of the load when the rider stalls. */
export interface RideFlags {
  readonly stallRelease?: boolean
  readonly experiencedRider?: boolean
}

/** What the page may ask of the device service. */
export type PageDeviceCommand =
  | { readonly type: 'hello' }
  | { readonly type: 'startScan' }
  | { readonly type: 'stopScan' }
  | ({ readonly type: 'setRideActive'; readonly active: boolean } & RideFlags)
  | { readonly type: 'setDevicesOpen'; readonly open: boolean }
  | { readonly type: 'request'; readonly requestId: number; readonly request: DeviceRequest }

/** `rendererGone` comes from the main process alone: the page cannot tell that it is gone. */
export type DeviceCommand = PageDeviceCommand | { readonly type: 'rendererGone' }

export type DeviceRequest =
  | { readonly name: 'pair'; readonly deviceId: PeripheralId }
  | { readonly name: 'cancelPair'; readonly deviceId: PeripheralId }
  | { readonly name: 'forget'; readonly deviceId: PeripheralId }
  | { readonly name: 'reconnect'; readonly deviceId: PeripheralId }
  | {
      readonly name: 'setRole'
      readonly deviceId: PeripheralId
      readonly role: DeviceRole
      readonly enabled: boolean
    }
  | { readonly name: 'setErgTarget'; readonly watts: number; readonly easeIn?: boolean }
  | { readonly name: 'setStallRelease'; readonly answer: boolean }
  | { readonly name: 'setResistance'; readonly level: number; readonly emulate?: boolean }
  | { readonly name: 'stopTrainer' }
  | { readonly name: 'startSpinDown'; readonly deviceId: PeripheralId }
  | { readonly name: 'cancelSpinDown'; readonly deviceId: PeripheralId }
  | { readonly name: 'zeroOffset'; readonly deviceId: PeripheralId }
  | { readonly name: 'readByteLog' }
  | { readonly name: 'simulateDropout'; readonly deviceId: PeripheralId; readonly offlineMs: number }
  | {
      readonly name: 'simulateButton'
      readonly deviceId: PeripheralId
      readonly button: ControllerButton
      readonly action: ButtonAction
    }
  | { readonly name: 'setSimulatedCadence'; readonly rpm: number }

export type DeviceRequestName = DeviceRequest['name']

interface AnswersWithValue {
  readonly zeroOffset: ZeroOffsetResult
  readonly readByteLog: readonly ByteLogEntry[]
}

/** What a successful request of this name answers; most answer nothing. */
export type DeviceRequestValue<Name extends DeviceRequestName> = Name extends keyof AnswersWithValue
  ? AnswersWithValue[Name]
  : undefined

export type DeviceResponse = { readonly type: 'response'; readonly requestId: number } & (
  | { readonly ok: true; readonly value?: DeviceRequestValue<DeviceRequestName> }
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
}

/** From the main process to the service: the computer goes to sleep or woke up. */
export interface PowerMessage {
  readonly type: 'power'
  readonly power: 'sleep' | 'wake'
}

/** From the main process to the service: let go of every device and exit. */
export interface ShutdownMessage {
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
