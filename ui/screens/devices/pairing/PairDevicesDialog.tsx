import type { PairedDevice } from '#core/devices/records.ts'
import { useRidingPlatform } from '../../../parts/services/use-platform.tsx'
import { type DeviceActions, deviceSlot } from '../use-device-actions.ts'
import { AddDevicesDialog } from './AddDevicesDialog.tsx'
import type { Pairing } from './use-pairing.ts'

/** Finds, pairs and forgets devices, and says beside each what went wrong. */
export function PairDevicesDialog(props: {
  readonly pairing: Pairing
  readonly paired: readonly PairedDevice[]
  readonly actions: DeviceActions
  readonly onDetails?: (device: PairedDevice) => void
  readonly onClose: () => void
}) {
  const { pairing, paired, actions, onDetails, onClose } = props
  const { devices } = useRidingPlatform()
  const forgetting = paired.map(({ id }) => id).filter(actions.isForgetting)
  const errors = new Map(pairing.pairErrors)
  for (const { id } of paired) {
    const error = actions.errorOf(deviceSlot(id))
    if (error !== undefined) errors.set(id, error)
  }
  return (
    <AddDevicesDialog
      discovered={pairing.nearby}
      paired={paired}
      scanning={pairing.scanning}
      hasScanned={pairing.hasScanned}
      pendingIds={pairing.pairingIds}
      forgettingIds={new Set(forgetting)}
      errors={errors}
      onStartScan={devices.startScan}
      onStopScan={devices.stopScan}
      onPair={pairing.pair}
      onCancelPair={pairing.cancelPair}
      onDismissError={(id) => {
        pairing.dismissPairError(id)
        actions.dismiss(deviceSlot(id))
      }}
      onForget={actions.forget}
      {...(onDetails ? { onDetails } : {})}
      onClose={onClose}
    />
  )
}
