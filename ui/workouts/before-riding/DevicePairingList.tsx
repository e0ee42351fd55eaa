import type { PairedDevice } from '#core/devices/records.ts'
import { AddDevicesDialog, usePairing } from '../../devices/index.ts'
import { usePairedDevices } from '../../kit/hooks/use-devices.ts'
import { useMountEffect } from '../../kit/hooks/use-mount-effect.ts'
import { useRidingPlatform } from '../../kit/hooks/use-platform.tsx'
import { useOperations } from '../../kit/operations/use-operations.ts'

/** Looks for devices as long as it is shown, so that a strap can be paired where it is needed. */
export function DevicePairingList({
  onClose,
}: {
  readonly onClose: (paired: readonly PairedDevice[]) => void
}) {
  const { devices } = useRidingPlatform()
  const { run, isPending, errorOf } = useOperations()
  const pairing = usePairing()
  const paired = usePairedDevices()

  useMountEffect(() => {
    pairing.startScan()
    return pairing.stopScan
  })

  const forgetErrors = paired.flatMap(({ id }) => {
    const error = errorOf(`forget:${id}`)
    return error === undefined ? [] : [[id, error] as const]
  })
  return (
    <AddDevicesDialog
      discovered={pairing.nearby}
      paired={paired}
      scanning={pairing.scanning}
      hasScanned={pairing.hasScanned}
      pendingIds={pairing.pairingIds}
      forgettingIds={new Set(paired.map(({ id }) => id).filter((id) => isPending(`forget:${id}`)))}
      errors={new Map([...pairing.pairErrors, ...forgetErrors])}
      onStartScan={devices.startScan}
      onStopScan={devices.stopScan}
      onPair={pairing.pair}
      onCancelPair={pairing.cancelPair}
      onDismissError={pairing.dismissPairError}
      onForget={({ id, name }) =>
        run(
          {
            key: `forget:${id}`,
            operation: 'forget',
            deviceId: id,
            failure: `Couldn't forget ${name}`,
          },
          () => devices.forget(id),
        )
      }
      onClose={() => onClose(devices.paired.get())}
    />
  )
}
