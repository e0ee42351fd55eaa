import { useState } from 'react'
import { classes } from '../../../kit/classes.ts'
import { VisuallyHidden } from '../../../kit/VisuallyHidden.tsx'
import styles from './CalibrationSteps.module.css'
import type { SpinDownStep } from './spin-down-dialog-state.ts'

const stages: readonly { readonly name: string; readonly steps: readonly SpinDownStep[] }[] = [
  { name: 'Warm up', steps: ['intro', 'starting'] },
  { name: 'Pedal to speed', steps: ['requested'] },
  { name: 'Stop pedalling', steps: ['stopPedaling', 'cancelling'] },
  { name: 'Result', steps: ['success', 'error'] },
]

export function CalibrationSteps({ step }: { readonly step: SpinDownStep }) {
  const [reached, setReached] = useState(step)
  // a calibration that failed has done no more than what came before its last step
  if (step !== 'error' && step !== reached) setReached(step)
  const stageOf = (one: SpinDownStep) => stages.findIndex(({ steps }) => steps.includes(one))
  const current = stageOf(step)
  const done = Math.min(current, stageOf(reached))
  return (
    <ol aria-label="Calibration steps" className={styles.stages}>
      {stages.map(({ name }, index) => (
        <li
          key={name}
          aria-current={index === current ? 'step' : undefined}
          className={classes(index < done && styles.done)}
        >
          <span aria-hidden="true">{index < done ? '✓' : index + 1}</span>
          <span>
            {index < done && <VisuallyHidden>Done: </VisuallyHidden>}
            {name}
          </span>
        </li>
      ))}
    </ol>
  )
}
