import { Check } from 'lucide-react'
import { useId } from 'react'
import type { WorkoutLength } from '#core/contract/records/workout-records.ts'
import { moveThroughRadios } from '../../../kit/form/radio-keys.ts'
import styles from './LengthChooser.module.css'
import { lengthChipText } from './similar-ride-words.ts'

export interface LengthChooserProps {
  /** Shortest first. */
  readonly lengths: readonly WorkoutLength[]
  /** The id of the length that is shown. */
  readonly value: string
  readonly onChange: (length: WorkoutLength) => void
}

/** The lengths in which a workout comes. */
export function LengthChooser({ lengths, value, onChange }: LengthChooserProps) {
  const id = useId()
  const chosen = Math.max(
    0,
    lengths.findIndex((length) => length.id === value),
  )

  return (
    <div className={styles.chooser}>
      <span id={id} className={styles.label}>
        Length
      </span>
      <div
        role="radiogroup"
        aria-labelledby={id}
        className={styles.chips}
        onKeyDown={(event) => {
          const next = moveThroughRadios(event)
          if (next !== undefined) onChange(lengths[next]!)
        }}
      >
        {lengths.map((length, index) => (
          // biome-ignore lint/a11y/useSemanticElements: a chip that is one button, with its own keys
          <button
            key={length.id}
            type="button"
            role="radio"
            aria-checked={index === chosen}
            tabIndex={index === chosen ? 0 : -1}
            className={styles.chip}
            data-track="workout-length"
            data-track-id={length.id}
            onClick={() => onChange(length)}
          >
            {index === chosen && <Check aria-hidden="true" />}
            {lengthChipText(length.durationSeconds)}
          </button>
        ))}
      </div>
    </div>
  )
}
