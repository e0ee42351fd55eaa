import { Button } from '../../../kit/Button.tsx'
import { DialogActions } from '../../../kit/dialog/DialogActions.tsx'
import type { CannotCalibratePanelProps } from './calibration-panel-props.ts'
import styles from './Panel.module.css'

export function CannotCalibratePanel({ deviceName, deviceKind, onClose }: CannotCalibratePanelProps) {
  return (
    <>
      <h3 className={styles.title}>Ormelo can’t calibrate this</h3>
      {deviceKind === 'trainer' ? (
        <div className={styles.text}>
          <p>
            {deviceName} can’t be calibrated from here. Some trainers calibrate themselves, and others only
            through the manufacturer’s own app.
          </p>
          <p>
            Check the manual or the manufacturer’s app for how to calibrate it. You can ride normally in the
            meantime.
          </p>
        </div>
      ) : (
        <div className={styles.text}>
          <p>
            {deviceName} can’t be zeroed from here. Zero it with its manufacturer’s app or a bike computer
            that supports it.
          </p>
          <p>You can ride normally in the meantime.</p>
        </div>
      )}
      <DialogActions>
        <Button variant="primary" size="dialog" onClick={onClose}>
          Close
        </Button>
      </DialogActions>
    </>
  )
}
