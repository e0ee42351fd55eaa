import { type ReactNode, useState } from 'react'
import type { PairedDevice } from '#core/devices/records.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import { CalibrateDialog } from './CalibrateDialog.tsx'

interface Calibration {
  readonly start: (device: PairedDevice) => void
  /** Open while one is under way. */
  readonly dialog: ReactNode
}

/** Calibrates a device, and tells once the dialog has closed whether it was done. */
export function useCalibration(onClosed: (isDone: boolean) => void): Calibration {
  const { devices } = usePlatform()
  const [device, start] = useState<PairedDevice>()
  return {
    start,
    dialog: device && (
      <CalibrateDialog
        device={device}
        onClose={() => {
          const after = devices?.paired.get().find(({ id }) => id === device.id)
          start(undefined)
          onClosed(after?.calibratedAt !== undefined && after.calibratedAt !== device.calibratedAt)
        }}
      />
    ),
  }
}
