import type { PairedDevice } from '#core/devices/records.ts'
import { useMountEffect } from '../../../kit/hooks/use-mount-effect.ts'
import { usePairedDevices } from '../../../parts/services/use-devices.ts'
import { useRidingPlatform } from '../../../parts/services/use-platform.tsx'
import { PairDevicesDialog, useDeviceActions, usePairing } from '../../devices/index.ts'

/** Looks for devices as long as it is shown, so that a strap can be paired where it is needed. */
export function DevicePairingList({
  onClose,
}: {
  readonly onClose: (paired: readonly PairedDevice[]) => void
}) {
  const { devices } = useRidingPlatform()
  const pairing = usePairing()
  const paired = usePairedDevices()
  const actions = useDeviceActions(paired)

  useMountEffect(() => {
    pairing.startScan()
    return pairing.stopScan
  })
  return (
    <PairDevicesDialog
      pairing={pairing}
      paired={paired}
      actions={actions}
      onClose={() => onClose(devices.paired.get())}
    />
  )
}
