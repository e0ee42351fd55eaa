import type { ReactNode } from 'react'
import { Dialog } from '../../../kit/dialog/Dialog.tsx'
import { CalibrationPanel } from './CalibrationPanel.tsx'
import { type CalibrateDialogProps, type CalibrationKind, calibrationKind } from './calibration-kind.ts'
import { SpinDownDialog } from './SpinDownDialog.tsx'
import { ZeroOffsetDialog } from './ZeroOffsetDialog.tsx'

const dialogs: Readonly<Record<CalibrationKind, (props: CalibrateDialogProps) => ReactNode>> = {
  spinDown: SpinDownDialog,
  zeroOffset: ZeroOffsetDialog,
  unsupported: CannotCalibrateDialog,
}

/** Offers the calibration that the device has. */
export function CalibrateDialog(props: CalibrateDialogProps) {
  const KindOfDialog = dialogs[calibrationKind(props.device)]
  return <KindOfDialog {...props} />
}

function CannotCalibrateDialog({ device, onClose }: CalibrateDialogProps) {
  return (
    <Dialog title={`Calibrate ${device.name}`} trackAs="calibrate" onClose={onClose}>
      <CalibrationPanel
        variant="unsupported"
        deviceName={device.name}
        deviceKind={device.capabilities.trainer ? 'trainer' : 'powerMeter'}
        onClose={onClose}
      />
    </Dialog>
  )
}
