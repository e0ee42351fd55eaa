import { observable, type ReadableValue } from '#core/base/observable-value.ts'
import type { Scheduler } from '#core/base/scheduler.ts'
import { clamp } from '#core/base/statistics.ts'
import type { ButtonMove, ControllerButton, PeripheralId, SimulatedPedaling } from '#core/devices/records.ts'
import { pedalingHooksOf, simulatorHooksOf } from '../transport/simulation-hooks.ts'
import type { Transport } from '../transport/transport.ts'
import type { DeviceRoster } from './device-roster.ts'
import { isController } from './device-runtime.ts'

/** What can be played on simulated devices; on real ones every call fails and says so. */
export interface Simulation {
  readonly simulated: ReadableValue<boolean>
  readonly simulatedPedaling: ReadableValue<SimulatedPedaling | undefined>
  simulateDropout(id: PeripheralId, offlineMs: number): void
  simulateButton(id: PeripheralId, button: ControllerButton, action: ButtonMove): void
  setSimulatedCadence(rpm: number): void
}

export function createSimulation(
  transport: Transport,
  scheduler: Scheduler,
  roster: DeviceRoster,
): Simulation {
  const simulator = simulatorHooksOf(transport, scheduler)
  const pedaling = pedalingHooksOf(transport)
  const simulatedPedaling = observable<SimulatedPedaling | undefined>(
    pedaling && { cadenceRpm: pedaling.cadenceRpm },
  )
  return {
    simulated: observable(simulator !== undefined),
    simulatedPedaling,
    simulateDropout(id, offlineMs) {
      if (!simulator) throw new Error('Dropouts can only be simulated when Bluetooth is simulated.')
      simulator.dropDevice(roster.get(id).id, offlineMs)
    },
    simulateButton(id, button, action) {
      if (!simulator) throw new Error('Buttons can only be simulated when Bluetooth is simulated.')
      const runtime = roster.get(id)
      if (!isController(runtime)) throw new Error(`"${runtime.record.name}" has no buttons.`)
      simulator.pressButton(id, button, action)
    },
    setSimulatedCadence(rpm) {
      if (!pedaling) throw new Error('Cadence can only be set on a simulated trainer.')
      pedaling.setCadence(clamp(Math.round(rpm), 0, 150))
      simulatedPedaling.set({ cadenceRpm: pedaling.cadenceRpm })
    },
  }
}
