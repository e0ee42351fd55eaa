import { Minus, Plus } from 'lucide-react'
import { type CSSProperties, useId, useState } from 'react'
import { useKeptFocus } from '../hooks/use-kept-focus.ts'
import { useStateWithLatest } from '../hooks/use-state-with-latest.ts'
import { IconButton } from '../IconButton.tsx'
import styles from './Slider.module.css'
import { snapToStep } from './snap-to-step.ts'

interface SliderProps {
  readonly label: string
  readonly value: number
  readonly min: number
  readonly max: number
  readonly step: number
  /** Called when the rider lets go, never while they drag. The slider waits there for a promise to end. */
  readonly onCommit: (value: number) => void
  readonly format?: (value: number) => string
  readonly formatBound?: (value: number) => string
  readonly disabled?: boolean
  readonly showValue?: boolean
  readonly stepButtons?: boolean
  /** The highest value for now, below `max`. */
  readonly limit?: number
  readonly onLimit?: () => void
}

export function Slider({
  label,
  value,
  min,
  max,
  step,
  onCommit,
  format = String,
  formatBound = format,
  disabled = false,
  showValue = true,
  stepButtons = true,
  limit,
  onLimit,
}: SliderProps) {
  const id = useId()
  const control = useKeptFocus<HTMLInputElement>(disabled)
  const [pending, changePending, latestPending] = useStateWithLatest<number | undefined>(undefined)
  const [committed, setCommitted] = useState<number>()
  const shown = pending ?? committed ?? value
  const range = { min, max, step }

  const held = (wanted: number) => {
    if (limit === undefined || wanted <= limit) return wanted
    onLimit?.()
    return limit
  }
  const commit = async (chosen: number) => {
    setCommitted(chosen)
    try {
      await onCommit(chosen)
    } finally {
      setCommitted((latest) => (latest === chosen ? undefined : latest))
    }
  }
  const letGo = () => {
    const chosen = latestPending()
    if (chosen === undefined) return
    changePending(() => undefined)
    void commit(chosen)
  }
  const nudge = (change: number) => {
    const next = held(snapToStep(shown + change, range))
    if (next !== shown) void commit(next)
  }

  return (
    <div className={styles.slider} data-disabled={disabled || undefined}>
      <div className={styles.head}>
        <label htmlFor={id}>{label}</label>
        {showValue && (
          <span className={styles.value} aria-hidden="true">
            {format(shown)}
          </span>
        )}
      </div>
      <div className={styles.line}>
        {stepButtons && (
          <IconButton
            label={`Decrease ${label}`}
            size="sm"
            disabled={disabled || shown <= min}
            onClick={() => nudge(-step)}
          >
            <Minus aria-hidden="true" />
          </IconButton>
        )}
        <input
          ref={control}
          id={id}
          type="range"
          className={styles.range}
          style={{ '--filled': `${(100 * (shown - min)) / (max - min || 1)}%` } as CSSProperties}
          min={min}
          max={max}
          step={step}
          value={shown}
          disabled={disabled}
          aria-valuetext={format(shown)}
          onChange={(event) => {
            const next = held(event.target.valueAsNumber)
            changePending(() => next)
          }}
          onPointerUp={letGo}
          // a finger that scrolls the page has moved the slider first
          onPointerCancel={() => changePending(() => undefined)}
          onKeyUp={letGo}
          onBlur={letGo}
        />
        {stepButtons && (
          <IconButton
            label={`Increase ${label}`}
            size="sm"
            disabled={disabled || shown >= max}
            onClick={() => nudge(step)}
          >
            <Plus aria-hidden="true" />
          </IconButton>
        )}
      </div>
      <div className={styles.bounds} data-inset={stepButtons || undefined} aria-hidden="true">
        <span>{formatBound(min)}</span>
        <span>{formatBound(max)}</span>
      </div>
    </div>
  )
}
