import type { Cancel, Scheduler } from '#core/base/scheduler.ts'
import type { ButtonMove, ControllerButton, PeripheralId } from '#core/devices/records.ts'
import { SimTrainer } from '../simulated/sim-trainer.ts'
import { MixedTransport } from './mixed-transport.ts'
import { SimTransport } from './sim-transport.ts'
import type { Transport } from './transport.ts'

/** What can be done to simulated devices from outside. */
interface SimulatorHooks {
  /** Takes a device off the air for a while. */
  dropDevice(id: PeripheralId, offlineMs: number): void
  pressButton(id: PeripheralId, button: ControllerButton, action: ButtonMove): void
}

interface PedalingHooks {
  readonly cadenceRpm: number
  setCadence(rpm: number): void
}

export function simulatorHooksOf(transport: Transport, scheduler: Scheduler): SimulatorHooks | undefined {
  if (!(transport instanceof SimTransport)) return undefined
  const returns = new Map<PeripheralId, Cancel>()
  return {
    dropDevice(id, offlineMs) {
      returns.get(id)?.()
      transport.setAvailable(id, false)
      const comeBack = () => {
        returns.delete(id)
        transport.setAvailable(id, true)
      }
      returns.set(id, scheduler.after(offlineMs, comeBack))
    },
    pressButton: (id, button, action) => transport.pressButton(id, button, action),
  }
}

export function pedalingHooksOf(transport: Transport): PedalingHooks | undefined {
  if (!(transport instanceof SimTransport || transport instanceof MixedTransport)) return undefined
  const trainer = transport.devices.find((device) => device instanceof SimTrainer)
  if (!trainer) return undefined
  return {
    get cadenceRpm() {
      return trainer.rider.cadenceRpm
    },
    setCadence(rpm) {
      trainer.rider.cadenceRpm = rpm
    },
  }
}
