import type { PairedDevice } from '#core/devices/records.ts'

export interface CalibrateDialogProps {
  readonly device: PairedDevice
  readonly onClose: () => void
}

export type CalibrationKind = 'spinDown' | 'zeroOffset' | 'unsupported'

export function calibrationKind({ capabilities }: Pick<PairedDevice, 'capabilities'>): CalibrationKind {
  if (capabilities.trainer?.spinDown) return 'spinDown'
  return capabilities.canZeroOffset ? 'zeroOffset' : 'unsupported'
}
