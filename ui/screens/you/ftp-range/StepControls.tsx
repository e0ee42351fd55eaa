import { ChevronLeft, ChevronRight } from 'lucide-react'
import { Button } from '../../../kit/Button.tsx'
import { Row } from '../../../kit/Layout.tsx'
import styles from './StepControls.module.css'

interface StepControlsProps {
  /** One for each step. */
  readonly captions: readonly string[]
  readonly step: number
  readonly onStep: (step: number) => void
}

export function StepControls({ captions, step, onStep }: StepControlsProps) {
  return (
    <Row
      onKeyDown={(event) => {
        if (event.key === 'ArrowRight') onStep(step + 1)
        else if (event.key === 'ArrowLeft') onStep(step - 1)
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
        {step + 1} of {captions.length}
      </span>
      <Button aria-label="Previous step" disabled={step === 0} onClick={() => onStep(step - 1)}>
        <ChevronLeft size={18} aria-hidden="true" />
      </Button>
      <Button aria-label="Next step" disabled={step === captions.length - 1} onClick={() => onStep(step + 1)}>
        <ChevronRight size={18} aria-hidden="true" />
      </Button>
    </Row>
  )
}
