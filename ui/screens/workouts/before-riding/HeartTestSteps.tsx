import type { WorkoutStep } from '#core/contract/records/workout-records.ts'
import { Stack } from '../../../kit/Layout.tsx'
import { Text } from '../../../kit/Text.tsx'
import { zoneColorVar } from '../../../parts/marks/zone-color.ts'
import styles from './HeartTestSteps.module.css'
import { type HeartStepFacts, heartStepLines } from './heart-step-lines.ts'

export function HeartTestSteps({
  steps,
  ...facts
}: HeartStepFacts & { readonly steps: readonly WorkoutStep[] }) {
  return (
    <Stack as="ol" aria-label="Steps">
      {heartStepLines(steps, facts).map(({ length, words, zone }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the steps of one workout stand in a fixed order
        <li key={index} className={styles.step}>
          <span
            className={styles.swatch}
            data-held={zone === undefined || undefined}
            style={zone && { background: zoneColorVar(zone) }}
            aria-hidden="true"
          />
          <Text as="strong" tabular>
            {length}
          </Text>
          <span>{words}</span>
        </li>
      ))}
    </Stack>
  )
}
