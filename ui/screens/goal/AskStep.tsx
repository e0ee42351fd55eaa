import { goalErrorText } from '#core/words/goals.ts'
import { schedulePlanTitle } from '#core/words/plan-names.ts'
import { FormAlert } from '../../kit/form/FormAlert.tsx'
import { OptionCard } from '../../kit/form/OptionCard.tsx'
import { Text } from '../../kit/Text.tsx'
import styles from './GoalFlow.module.css'
import type { GoalFlowState } from './use-goal-flow.ts'

export function AskStep({ flow }: { readonly flow: GoalFlowState }) {
  const { running, besideRunning, isSaving, saveError } = flow
  const save = {
    kind: 'action',
    disabled: isSaving,
    'data-track': 'keep-plan',
    onClick: () => void flow.saveAndFinish(),
  } as const
  const showPlans = (
    <OptionCard
      kind="action"
      disabled={isSaving}
      title="Yes, show me plans"
      description={
        running && !besideRunning.inPlace
          ? 'Pick one and choose when it starts. Your plan keeps going until then.'
          : 'Pick one and choose when it starts.'
      }
      onClick={flow.pick}
    />
  )
  return (
    <section className={styles.ask} aria-labelledby="goal-ask">
      <Text as="h2" size="heading" id="goal-ask">
        Start a plan for it?
      </Text>
      <div className={styles.choices}>
        {running ? (
          <>
            <OptionCard
              {...save}
              title={
                <>
                  Keep <em>{schedulePlanTitle(running)}</em>
                </>
              }
              description="Save your goal. Your plan keeps going."
            />
            {showPlans}
          </>
        ) : (
          <>
            {showPlans}
            <OptionCard
              {...save}
              data-track={undefined}
              title="No plan for now"
              description="Save your goal. You can start a plan any time."
            />
          </>
        )}
      </div>
      {saveError && <FormAlert>{goalErrorText(saveError)}</FormAlert>}
    </section>
  )
}
