import type { ReactNode } from 'react'
import type { NightsRange } from '#core/nights/nights-data.ts'
import { ButtonChoice } from '../../../kit/form/ButtonChoice.tsx'
import { Icon } from '../../../kit/Icon.tsx'
import { IconButton } from '../../../kit/IconButton.tsx'
import styles from './RangeStepper.module.css'

const options: readonly { readonly value: NightsRange; readonly label: string }[] = [
  { value: 'night', label: 'Night' },
  { value: '7d', label: '7 days' },
  { value: '1m', label: 'Month' },
  { value: '3m', label: '3 months' },
  { value: '6m', label: '6 months' },
]

interface RangeStepperProps {
  readonly value: NightsRange
  readonly onChange: (range: NightsRange) => void
  /** What is shown. */
  readonly windowWords: string
  readonly onStep: (direction: -1 | 1) => void
  readonly canStepForward: boolean
  /** A control at the row's end. */
  readonly end?: ReactNode
}

/** How much time the screen shows, and a way back through it. */
export function RangeStepper(props: RangeStepperProps) {
  const { value, onChange, windowWords, onStep, canStepForward, end } = props
  const unit = value === 'night' ? 'night' : 'window'
  return (
    <div className={styles.row}>
      <ButtonChoice aria-label="Range" value={value} options={options} onChange={onChange} />
      <div className={styles.steps}>
        <IconButton variant="ghost" label={`Earlier ${unit}`} onClick={() => onStep(-1)}>
          <Icon name="left" />
        </IconButton>
        <span className={styles.words} aria-live="polite">
          {windowWords}
        </span>
        <IconButton
          variant="ghost"
          label={`Later ${unit}`}
          disabled={!canStepForward}
          onClick={() => onStep(1)}
        >
          <Icon name="right" />
        </IconButton>
      </div>
      {end}
    </div>
  )
}
