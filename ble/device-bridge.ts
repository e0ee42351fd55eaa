import type { ReadableValue } from '#core/base/observable-value.ts'
import { present } from '#core/base/present.ts'
import type {
  DeviceCommand,
  DeviceEvent,
  DeviceRequest,
  DeviceRequestName,
  DeviceRequestValue,
} from '#core/devices/messages.ts'
import { errorMessage } from './error-message.ts'
import type { DeviceLog } from './manager/device-log.ts'
import type { DeviceManager } from './manager/device-manager.ts'

export interface DeviceBridge {
  handle(command: DeviceCommand): void
  /** Nothing is sent afterwards. */
  dispose(): void
}

export interface DeviceBridgeOptions {
  readonly manager: DeviceManager
  readonly send: (event: DeviceEvent) => void
  readonly log: DeviceLog
}

type Answer = DeviceRequestValue<DeviceRequestName>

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

  const answer = async (requestId: number, request: DeviceRequest) => {
    try {
      const value = await run(manager, request)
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
      }
    },
    dispose() {
      isDisposed = true
      for (const { stop } of states) stop()
      stopButtons()
    },
  }
}

async function run(manager: DeviceManager, request: DeviceRequest): Promise<Answer> {
  const { control, calibration } = manager
  switch (request.name) {
    case 'pair':
      await manager.pair(request.deviceId)
      return
    case 'cancelPair':
      await manager.cancelPair(request.deviceId)
      return
    case 'forget':
      await manager.forget(request.deviceId)
      return
    case 'reconnect':
      await manager.reconnect(request.deviceId)
      return
    case 'setRole':
      await manager.setRole(request.deviceId, request.role, request.enabled)
      return
    case 'setErgTarget':
      await control.setErgTarget(request.watts, present({ easeIn: request.easeIn }))
      return
    case 'setStallRelease':
      await manager.setStallRelease(request.answer)
      return
    case 'setResistance':
      await control.setResistance(request.level, present({ emulate: request.emulate }))
      return
    case 'stopTrainer':
      await control.stop()
      return
    case 'startSpinDown':
      await calibration.startSpinDown(request.deviceId)
      return
    case 'cancelSpinDown':
      await calibration.cancelSpinDown(request.deviceId)
      return
    case 'zeroOffset':
      return calibration.zeroOffset(request.deviceId)
    case 'readByteLog':
      return manager.readByteLog()
    case 'simulateDropout':
      manager.simulateDropout(request.deviceId, request.offlineMs)
      return
    case 'simulateButton':
      manager.simulateButton(request.deviceId, request.button, request.action)
      return
    case 'setSimulatedCadence':
      manager.setSimulatedCadence(request.rpm)
  }
}
