import type { BedSide } from '#core/contract/records/integration-records.ts'
import { RadioChoice } from '../../../kit/form/RadioChoice.tsx'
import { Row } from '../../../kit/Layout.tsx'
import styles from './BedSidePicker.module.css'

interface BedSidePickerProps {
  readonly value: BedSide | undefined
  readonly onChange: (side: BedSide) => void
}

const sides = [
  { value: 'left', label: 'Left' },
  { value: 'right', label: 'Right' },
] as const

/** Which half of the bed is the rider's, as the tracker names them. */
export function BedSidePicker({ value, onChange }: BedSidePickerProps) {
  return (
    <Row wrap gap={4} justify="Between">
      <div className={styles.question}>
        <RadioChoice
          label="Which side of the bed do you sleep on?"
          hint="As you lie in bed on your back, with the pillows under your head."
          options={sides}
          value={value}
          onChange={onChange}
        />
      </div>
      {/* the same choice for the eye; everybody else has the one above */}
      <div className={styles.bed} aria-hidden="true">
        {sides.map((side) => (
          <button
            key={side.value}
            type="button"
            tabIndex={-1}
            className={styles.half}
            data-chosen={side.value === value || undefined}
            onClick={() => onChange(side.value)}
          >
            <span className={styles.pillow} />
          </button>
        ))}
      </div>
    </Row>
  )
}
