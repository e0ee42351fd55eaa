import { useState } from 'react'
import type { Plan } from '#core/contract/records/plan-records.ts'
import { stripVolumeEnding } from '#core/schedule/plan-names.ts'
import { timedStart } from '#core/schedule/plan-start.ts'
import { goalErrorText } from '#core/words/goals.ts'
import { Surface } from '../../../kit/Surface.tsx'
import { Text } from '../../../kit/Text.tsx'
import { VisuallyHidden } from '../../../kit/VisuallyHidden.tsx'
import { StartPlanForm } from '../../plans/index.ts'
import { CategoryChip } from '../CategoryChip.tsx'
import type { GoalWizardState } from '../use-goal-wizard.ts'
import styles from './PlanStart.module.css'
import { startOptions } from './start-options.tsx'

/** Starts a plan that the rider chose from the library. The goal is stored first: else the plan became it. */
export function LibraryPlanStart(props: {
  readonly wizard: GoalWizardState
  readonly plan: Plan
  readonly onBusy: (busy: boolean) => void
}) {
  const { wizard, plan, onBusy } = props
  const { goal, today } = wizard
  const [starts] = useState(() => {
    const timed = goal?.kind === 'event' ? timedStart(goal.date, plan.weeks.length, today) : undefined
    return startOptions({ ...wizard, timed })
  })
  return (
    <section className={styles.library} aria-labelledby="goal-start">
      <VisuallyHidden>
        <h2 id="goal-start">When it starts</h2>
      </VisuallyHidden>
      <Text size="lead" className={styles.recap}>
        <em>{stripVolumeEnding(plan.name)}</em> <CategoryChip path={plan.categoryPath} />
      </Text>
      <Surface padding="none" className={styles.form}>
        <StartPlanForm
          plan={plan}
          starts={starts}
          zoneRows
          cancelLabel="Back"
          beforeStart={async () => {
            const saved = await wizard.saveGoal()
            if (!saved.ok) throw new Error(goalErrorText(saved.message))
          }}
          onCancel={wizard.back}
          onStarted={wizard.finish}
          onBusy={onBusy}
        />
      </Surface>
    </section>
  )
}
