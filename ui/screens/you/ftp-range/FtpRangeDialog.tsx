import { useState, useSyncExternalStore } from 'react'
import { ftpRangeWords } from '#core/words/ftp-range.ts'
import { Dialog } from '../../../kit/dialog/Dialog.tsx'
import { useClock } from '../../../kit/hooks/use-clock.tsx'
import { prefersReducedMotion } from '../../../kit/hooks/use-tween.ts'
import { createAutoSteps } from './auto-steps.ts'
import { FtpRangeFigure, type FtpRangeFigureProps } from './FtpRangeFigure.tsx'
import { rangeStepCount } from './range-plot.ts'

interface FtpRangeDialogProps extends Pick<FtpRangeFigureProps, 'baseline' | 'today' | 'initialStep'> {
  readonly onClose: () => void
  readonly reducedMotion?: boolean
  readonly autoAdvance?: boolean
}

export function FtpRangeDialog({
  baseline,
  today,
  initialStep = 0,
  onClose,
  ...motion
}: FtpRangeDialogProps) {
  const { scheduler } = useClock()
  const { reducedMotion = prefersReducedMotion() } = motion
  const [steps] = useState(() => {
    const { autoAdvance: auto = !reducedMotion } = motion
    return createAutoSteps({ count: rangeStepCount, start: initialStep, auto, scheduler })
  })
  const { step } = useSyncExternalStore(steps.subscribe, steps.get)
  return (
    <Dialog
      title="How your FTP range was determined"
      trackAs="How your FTP range was determined"
      description={ftpRangeWords(baseline, today)}
      onClose={onClose}
    >
      <FtpRangeFigure
        baseline={baseline}
        today={today}
        step={step}
        onStep={steps.go}
        animate={!reducedMotion}
      />
    </Dialog>
  )
}
