import type { ReadableValue } from '#core/base/observable-value.ts'
import { present } from '#core/base/present.ts'
import type {
  DeviceAnswer,
  DeviceCommand,
  DeviceEvent,
  DeviceRequest,
  DeviceRequestName,
  DeviceRequests,
} from '#core/devices/messages.ts'
import { errorMessage } from './error-message.ts'
import type { DeviceLog } from './manager/device-log.ts'
import type { DeviceManager } from './manager/device-manager.ts'

interface DeviceBridge {
  handle(command: DeviceCommand): void
  /** Nothing is sent afterwards. */
  dispose(): void
}

interface DeviceBridgeOptions {
  readonly manager: DeviceManager
  readonly send: (event: DeviceEvent) => void
  readonly log: DeviceLog
}

/** Turns commands into calls of the manager, and all that it publishes into events. */
export function createDeviceBridge({ manager, send: post, log }: DeviceBridgeOptions): DeviceBridge {
  let isDisposed = false
  const send = (event: DeviceEvent) => {
    if (!isDisposed) post(event)
  }
  const publish = <T>(cell: ReadableValue<T>, eventOf: (value: T) => DeviceEvent) => ({
    tell: () => send(eventOf(cell.get())),
    stop: cell.subscribe((value) => send(eventOf(value))),
  })
  const states = [
    publish(manager.adapterState, (state) => ({ type: 'adapterState', state })),
    publish(manager.scanning, (scanning) => ({ type: 'scanning', scanning })),
    publish(manager.discovered, (devices) => ({ type: 'discovered', devices })),
    publish(manager.paired, (devices) => ({ type: 'paired', devices })),
    publish(manager.trainer, (state) => ({ type: 'trainer', state })),
    publish(manager.simulated, (simulated) => ({ type: 'simulated', simulated })),
    publish(manager.simulatedPedaling, (pedaling) => present({ type: 'simulatedPedaling', pedaling })),
    publish(manager.frame, (frame) => present({ type: 'frame', frame })),
    publish(manager.calibration.spinDown, (session) => present({ type: 'spinDown', session })),
  ]
  const stopButtons = manager.onButton((press) => send({ type: 'button', press }))

  const handlers = requestHandlers(manager)

  const answer = async (requestId: number, request: DeviceRequest) => {
    try {
      const value = await answerOf(handlers, request.name, request)
      send({ type: 'response', requestId, ok: true, ...(value === undefined ? {} : { value }) })
    } catch (error) {
      send({ type: 'response', requestId, ok: false, error: errorMessage(error) })
    }
  }

  return {
    handle(command) {
      switch (command.type) {
        case 'hello':
          for (const { tell } of states) tell()
          return
        case 'startScan':
          manager.startScan()
          return
        case 'stopScan':
          manager.stopScan()
          return
        case 'setDevicesOpen':
          manager.setDevicesOpen(command.open)
          return
        case 'setRideActive': {
          const { stallRelease, experiencedRider } = command
          manager.setRideActive(command.active, present({ stallRelease, experiencedRider }))
          return
        }
        case 'rendererGone':
          manager.setRideActive(false)
          manager.setDevicesOpen(false)
          manager.control
            .stop()
            .catch((error: unknown) =>
              log('could not release the trainer after the window closed', { error: errorMessage(error) }),
            )
          return
        case 'request':
          void answer(command.requestId, command.request)
          return
        default:
          log('got a command that nobody knows', { command: command satisfies never })
      }
    },
    dispose() {
      isDisposed = true
      for (const { stop } of states) stop()
      stopButtons()
    },
  }
}

type RequestHandlers = {
  readonly [Name in DeviceRequestName]: (request: DeviceRequests[Name]) => DeviceAnswer<Name>
}

function requestHandlers(manager: DeviceManager): RequestHandlers {
  const { control, calibration } = manager
  return {
    pair: ({ deviceId }) => manager.pair(deviceId),
    cancelPair: ({ deviceId }) => manager.cancelPair(deviceId),
    forget: ({ deviceId }) => manager.forget(deviceId),
    reconnect: ({ deviceId }) => manager.reconnect(deviceId),
    setRole: ({ deviceId, role, enabled }) => manager.setRole(deviceId, role, enabled),
    setErgTarget: ({ watts, easeIn }) => control.setErgTarget(watts, present({ easeIn })),
    setStallRelease: ({ answer }) => manager.setStallRelease(answer),
    setResistance: ({ level, emulate }) => control.setResistance(level, present({ emulate })),
    stopTrainer: () => control.stop(),
    startSpinDown: ({ deviceId }) => calibration.startSpinDown(deviceId),
    cancelSpinDown: ({ deviceId }) => calibration.cancelSpinDown(deviceId),
    zeroOffset: ({ deviceId }) => calibration.zeroOffset(deviceId),
    readByteLog: async () => manager.readByteLog(),
    simulateDropout: async ({ deviceId, offlineMs }) => manager.simulateDropout(deviceId, offlineMs),
    simulateButton: async ({ deviceId, button, action }) => manager.simulateButton(deviceId, button, action),
    setSimulatedCadence: async ({ rpm }) => manager.setSimulatedCadence(rpm),
  }
}

async function answerOf<Name extends DeviceRequestName>(
  handlers: RequestHandlers,
  name: Name,
  request: DeviceRequests[Name],
): Promise<Awaited<DeviceAnswer<Name>>> {
  // a page that is newer than this service may ask for more
  if (!Object.hasOwn(handlers, name)) throw new Error(`The Bluetooth service can’t do "${name}".`)
  return await handlers[name](request)
}
