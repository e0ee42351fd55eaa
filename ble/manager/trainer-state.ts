import { present } from '#core/base/present.ts'
import type { PeripheralId, TrainerState } from '#core/devices/records.ts'
import type { DeviceRuntime } from './device-runtime.ts'
import type { StallRelease } from './stall-release.ts'
import type { TrainerController } from './trainer-controller.ts'

interface TrainerStateParts {
  /** The device that holds trainer control, connected or not. */
  readonly holderId: PeripheralId | undefined
  readonly holder: DeviceRuntime | undefined
  readonly controller: Pick<TrainerController, 'emulation' | 'ease'>
  readonly stalls: Pick<StallRelease, 'state'>
}

export const noTrainer: TrainerState = { available: false, controlled: false, mode: 'idle' }

export function isDrivable(runtime: DeviceRuntime | undefined): boolean {
  return runtime?.state === 'connected' && runtime.driverSet?.trainer !== undefined
}

export function trainerStateOf({ holderId, holder, controller, stalls }: TrainerStateParts): TrainerState {
  const available = isDrivable(holder)
  const status = holder?.trainerStatus
  const { emulation } = controller
  const isEmulating = emulation !== undefined && status?.mode === 'erg'
  return present({
    available,
    controlled: status?.controlled ?? false,
    mode: isEmulating ? 'resistance' : (status?.mode ?? 'idle'),
    deviceId: holderId,
    capabilities: holder?.record.capabilities.trainer,
    stallEase: available ? controller.ease : undefined,
    ...stalls.state,
    ...(emulation
      ? { resistanceLevel: emulation.level, emulatedTargetWatts: status?.targetPowerWatts }
      : { targetPowerWatts: status?.targetPowerWatts, resistanceLevel: status?.resistanceLevel }),
  })
}
