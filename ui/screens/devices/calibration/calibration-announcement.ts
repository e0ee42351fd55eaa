import type { CalibrationPanelProps, SpinDownPanelProps } from './calibration-panel-props.ts'

const spinDownWords: Readonly<
  Record<SpinDownPanelProps['step'], { readonly text: string; readonly addsError: boolean }>
> = {
  intro: { text: 'Warm up first.', addsError: true },
  starting: { text: 'Starting calibration…', addsError: false },
  requested: { text: 'Pedal up to speed. Hold the speed shown until you are told to stop.', addsError: true },
  stopPedaling: { text: 'Stop pedalling. Do not touch the pedals while it measures.', addsError: true },
  cancelling: { text: 'Cancelling…', addsError: false },
  success: { text: 'Calibration complete.', addsError: false },
  error: { text: 'Calibration did not finish.', addsError: true },
}

/** What a rider who looks at the bike is told of each step. */
export function calibrationAnnouncement(panel: CalibrationPanelProps): string {
  if (panel.variant === 'unsupported') return 'Ormelo can’t calibrate this.'
  if (panel.variant === 'zeroOffset') {
    if (panel.step === 'zeroing') return `Zeroing ${panel.deviceName}, please wait.`
    if (panel.step === 'done') return `Zeroed. The offset is ${panel.offset}.`
    return withError(`Zero ${panel.deviceName}.`, panel.error)
  }
  if (panel.step === 'intro' && !panel.error) return 'Warm up first. Then start calibration.'
  const { text, addsError } = spinDownWords[panel.step]
  return addsError ? withError(text, panel.error) : text
}

function withError(text: string, error: string | undefined): string {
  return error ? `${text} ${error}` : text
}
