import type { RefObject } from 'react'
import type {
  ControllerButton,
  DeviceRole,
  LiveFrame,
  PairedDevice,
  PeripheralId,
  TrainerState,
} from '#core/devices/records.ts'
import { CalibrateDialog } from './calibration/CalibrateDialog.tsx'
import { DeviceDetailsDialog } from './details/DeviceDetailsDialog.tsx'
import { PairDevicesDialog } from './pairing/PairDevicesDialog.tsx'
import type { Pairing } from './pairing/use-pairing.ts'
import { PickDeviceDialog } from './roles/PickDeviceDialog.tsx'
import { PickRoleDialog } from './roles/PickRoleDialog.tsx'
import { type DeviceActions, deviceSlot, partnerOf, roleSlot } from './use-device-actions.ts'

/** The one dialog that stands over the devices screen. */
export type DeviceDialog =
  | { readonly name: 'scan' }
  | { readonly name: 'change'; readonly role: DeviceRole }
  | { readonly name: 'useFor'; readonly deviceId: PeripheralId }
  | { readonly name: 'details'; readonly deviceId: PeripheralId; readonly fromScan: boolean }
  | { readonly name: 'calibrate'; readonly deviceId: PeripheralId }

interface DeviceDialogsProps {
  readonly dialog: DeviceDialog | undefined
  /** Opens a dialog in place of the one that shows, or closes it. */
  readonly onOpen: (dialog: DeviceDialog | undefined) => void
  readonly paired: readonly PairedDevice[]
  readonly frame: LiveFrame | undefined
  readonly trainer: TrainerState
  readonly pressed: ControllerButton | undefined
  readonly pairing: Pairing
  readonly actions: DeviceActions
  readonly onAdd?: () => void
  readonly fallbackFocus: RefObject<HTMLElement | null>
}

export function DeviceDialogs(props: DeviceDialogsProps) {
  const { dialog, onOpen, paired, frame, trainer, pairing, actions } = props
  const onClose = () => onOpen(undefined)
  if (!dialog) return null
  if (dialog.name === 'scan') {
    return (
      <PairDevicesDialog
        pairing={pairing}
        paired={paired}
        actions={actions}
        onDetails={({ id }) => onOpen({ name: 'details', deviceId: id, fromScan: true })}
        onClose={() => {
          pairing.stopScan()
          onClose()
        }}
      />
    )
  }
  if (dialog.name === 'change') {
    const { role } = dialog
    return (
      <PickDeviceDialog
        role={role}
        paired={paired}
        frame={frame}
        trainer={trainer}
        pending={actions.isRoleChanging(role)}
        error={actions.errorOf(roleSlot(role))}
        onDismissError={() => actions.dismiss(roleSlot(role))}
        onPick={(device) => actions.pickDevice(role, device)}
        onDetails={({ id }) => onOpen({ name: 'details', deviceId: id, fromScan: false })}
        {...(props.onAdd ? { onAdd: props.onAdd } : {})}
        onClose={onClose}
      />
    )
  }

  const device = paired.find(({ id }) => id === dialog.deviceId)
  if (!device) return null
  const slot = deviceSlot(device.id)
  const failure = { error: actions.errorOf(slot), onDismissError: () => actions.dismiss(slot) }
  if (dialog.name === 'calibrate') return <CalibrateDialog device={device} onClose={onClose} />
  if (dialog.name === 'useFor') {
    return (
      <PickRoleDialog
        device={device}
        paired={paired}
        pending={actions.isAnyRoleChanging()}
        {...failure}
        onPick={(role) => actions.pickRole(device, role)}
        onClose={onClose}
      />
    )
  }
  return (
    <DeviceDetailsDialog
      device={device}
      paired={paired}
      frame={frame}
      pressed={props.pressed}
      companion={partnerOf(device, paired)}
      reconnecting={actions.isReconnecting(device.id)}
      forgetting={actions.isForgetting(device.id)}
      {...failure}
      onReconnect={() => actions.reconnect(device)}
      onForget={() => actions.forget(device)}
      onClose={() => onOpen(dialog.fromScan ? { name: 'scan' } : undefined)}
      fallbackFocus={props.fallbackFocus}
    />
  )
}
