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
  const current = stages.findIndex(({ steps }) => steps.includes(step))
  return (
    <ol aria-label="Calibration steps" className={styles.stages}>
      {stages.map(({ name }, index) => (
        <li
          key={name}
          aria-current={index === current ? 'step' : undefined}
          className={classes(index < current && styles.done)}
        >
          <span aria-hidden="true">{index < current ? '✓' : index + 1}</span>
          <span>
            {index < current && <VisuallyHidden>Done: </VisuallyHidden>}
            {name}
          </span>
        </li>
      ))}
    </ol>
  )
}
