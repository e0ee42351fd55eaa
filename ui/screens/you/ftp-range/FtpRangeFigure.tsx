import { useState } from 'react'
import { monthWords } from '#core/base/day-words.ts'
import type { Day } from '#core/base/days.ts'
import { clamp } from '#core/base/statistics.ts'
import type { BaselineReport } from '#core/training/baselines/baseline-report.ts'
import { daysOffThatCount } from '#core/training/ftp/history-estimate.ts'
import { countedEffortsWords, leftOutWords } from '#core/words/ftp-range.ts'
import { wattRangeWords } from '#core/words/watts.ts'
import { Stack } from '../../../kit/Layout.tsx'
import { FtpRangePlot } from './FtpRangePlot.tsx'
import { rangeStepCount } from './range-plot.ts'
import { StepControls } from './StepControls.tsx'

export interface FtpRangeFigureProps {
  readonly baseline: Pick<BaselineReport, 'ftp' | 'efforts' | 'readings'>
  readonly today: Day
  /** The last one unless given. */
  readonly initialStep?: number
  /** When given, the figure shows this step and only reports changes. */
  readonly step?: number
  readonly onStep?: (step: number) => void
  readonly animate?: boolean
}

const lastStep = rangeStepCount - 1

/** How the FTP range came about, in three steps. */
export function FtpRangeFigure({ baseline, today, animate = true, onStep, ...steps }: FtpRangeFigureProps) {
  const [ownStep, setOwnStep] = useState(steps.initialStep ?? lastStep)
  const step = steps.step ?? ownStep
  const { ftp, efforts, readings } = baseline
  if (!ftp || efforts.length === 0 || readings.length === 0) return null

  const go = (wanted: number) => {
    const next = clamp(wanted, 0, lastStep)
    setOwnStep(next)
    onStep?.(next)
  }
  return (
    <Stack gap={4}>
      <FtpRangePlot
        readings={readings}
        ftp={ftp}
        leftOut={leftOutWords(ftp.history, efforts).caption}
        step={step}
        today={today}
        animate={animate}
      />
      <StepControls captions={captionsOf(ftp, today)} step={step} onStep={go} />
    </Stack>
  )
}

function captionsOf({ history, now, daysOff }: NonNullable<BaselineReport['ftp']>, today: Day): string[] {
  const range = wattRangeWords(history.low, history.high)
  const age =
    daysOff > daysOffThatCount
      ? `${monthWords(history.newest.localDate, today)}, ${range}; now about ${wattRangeWords(now.low, now.high)}`
      : range
  return [
    'Only your hard efforts count',
    countedEffortsWords(history, today).caption,
    `The range now, and how old it is:\n${age}`,
  ]
}
