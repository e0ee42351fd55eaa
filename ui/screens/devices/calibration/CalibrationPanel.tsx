import { VisuallyHidden } from '../../../kit/VisuallyHidden.tsx'
import { CannotCalibratePanel } from './CannotCalibratePanel.tsx'
import { calibrationAnnouncement } from './calibration-announcement.ts'
import type { CalibrationPanelProps } from './calibration-panel-props.ts'
import { SpinDownPanel } from './SpinDownPanel.tsx'
import { ZeroOffsetPanel } from './ZeroOffsetPanel.tsx'

export function CalibrationPanel(props: CalibrationPanelProps) {
  return (
    <>
      <VisuallyHidden>
        <span role="status" aria-live="polite" aria-atomic="true">
          {calibrationAnnouncement(props)}
        </span>
      </VisuallyHidden>
      {props.variant === 'spinDown' && <SpinDownPanel {...props} />}
      {props.variant === 'zeroOffset' && <ZeroOffsetPanel {...props} />}
      {props.variant === 'unsupported' && <CannotCalibratePanel {...props} />}
    </>
  )
}
