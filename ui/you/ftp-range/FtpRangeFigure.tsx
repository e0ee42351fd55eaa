import { ChevronLeft, ChevronRight } from 'lucide-react'
import { useState } from 'react'
import type { Day } from '#core/base/days.ts'
import type { BaselineReport } from '#core/training/baseline-report.ts'
import { monthWords } from '#core/words/days.ts'
import { daysOffThatCount } from '#core/words/ftp-range.ts'
import { wattRangeWords } from '#core/words/watts.ts'
import { Button } from '../../kit/Button.tsx'
import styles from './FtpRangeFigure.module.css'
import { FtpRangePlot } from './FtpRangePlot.tsx'
import { rangeStepCount } from './range-plot.ts'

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

  const captions = captionsOf(ftp, today)
  const go = (wanted: number) => {
    const next = Math.min(lastStep, Math.max(0, wanted))
    setOwnStep(next)
    onStep?.(next)
  }
  return (
    <div className={styles.figure}>
      <FtpRangePlot readings={readings} ftp={ftp} step={step} today={today} animate={animate} />
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the arrow keys stand in for the buttons inside */}
      <div
        className={styles.controls}
        onKeyDown={(event) => {
          if (event.key === 'ArrowRight') go(step + 1)
          else if (event.key === 'ArrowLeft') go(step - 1)
        }}
      >
        <div className={styles.captions}>
          <p aria-live="polite">{captions[step]}</p>
          {/* keep the room that the longest of them needs */}
          {captions.map((caption) => (
            <p key={caption} className={styles.unseen} aria-hidden="true">
              {caption}
            </p>
          ))}
        </div>
        <span className={styles.count}>
          {step + 1} of {rangeStepCount}
        </span>
        <Button aria-label="Previous step" disabled={step === 0} onClick={() => go(step - 1)}>
          <ChevronLeft size={18} aria-hidden="true" />
        </Button>
        <Button aria-label="Next step" disabled={step === lastStep} onClick={() => go(step + 1)}>
          <ChevronRight size={18} aria-hidden="true" />
        </Button>
      </div>
    </div>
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
    'Only the six weeks up to your newest hard effort count',
    `The range now, and how old it is:\n${age}`,
  ]
}
