import type { AdapterState, PairedDevice, TrainerCapabilities, TrainerState } from '#core/devices/records.ts'
import { trainerCapabilitiesIn } from '#core/devices/roles.ts'
import { type GearSetup, gearSetupOf } from '#core/training/gears.ts'
import { useObservableValue } from '../../kit/hooks/use-observable-value.ts'
import { useRidingPlatform } from '../../parts/services/use-platform.tsx'

/** The devices as a ride meets them. They change seldom: the readings come with the ride's own snapshot. */
export interface RideDevices {
  readonly adapter: AdapterState
  readonly paired: readonly PairedDevice[]
  readonly trainer: TrainerState
  /** What the trainer can do, also while it is away for a moment. */
  readonly trainerCan: TrainerCapabilities | undefined
  readonly gears: GearSetup
}

export function useRideDevices(): RideDevices {
  const { devices, controls } = useRidingPlatform()
  const paired = useObservableValue(devices.paired)
  const trainer = useObservableValue(devices.trainer)
  const settings = useObservableValue(controls.settings)
  return {
    adapter: useObservableValue(devices.adapterState),
    paired,
    trainer,
    trainerCan: trainerCapabilitiesIn(paired),
    gears: gearSetupOf(paired, settings),
  }
}
