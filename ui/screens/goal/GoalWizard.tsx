import { type RefObject, useEffect, useRef, useState } from 'react'
import type { PlanSchedule } from '#core/contract/records/calendar-records.ts'
import { describeGoal } from '#core/words/goals.ts'
import { Row } from '../../kit/Layout.tsx'
import { LinkButton } from '../../kit/LinkButton.tsx'
import { ScreenFrame, ScreenHead } from '../../kit/Screen.tsx'
import { ScreenTitle } from '../../kit/ScreenTitle.tsx'
import { Surface } from '../../kit/Surface.tsx'
import { scrollParentOf } from '../../kit/scroll-position.ts'
import { Text } from '../../kit/Text.tsx'
import { AskBeforeLeaving } from '../../parts/way/AskBeforeLeaving.tsx'
import { describeRoute } from '../../parts/way/route-words.ts'
import { useWay } from '../../parts/way/way.ts'
import { AskStep } from './AskStep.tsx'
import { GoalStep } from './GoalStep.tsx'
import styles from './GoalWizard.module.css'
import { PlanBanner } from './PlanBanner.tsx'
import { PlanPicker } from './plans/PlanPicker.tsx'
import { LibraryPlanStart } from './start/LibraryPlanStart.tsx'
import { PlanStartStep } from './start/PlanStartStep.tsx'
import { type GoalWizardState, useGoalWizard, type WizardStep } from './use-goal-wizard.ts'

const steps: readonly { readonly step: WizardStep; readonly name: string }[] = [
  { step: 'goal', name: 'The goal' },
  { step: 'ask', name: 'A plan?' },
  { step: 'pick', name: 'Pick a plan' },
  { step: 'start', name: 'When it starts' },
]
const titleId = 'goal-title'

export function GoalWizard({ isChange }: { readonly isChange: boolean }) {
  const wizard = useGoalWizard(isChange)
  const { from } = useWay()
  const { step, main, today } = wizard
  /** While plans begin, with the one that ran before: what is on the calendar then is told when all are there. */
  const [starting, setStarting] = useState<{ readonly running: PlanSchedule | undefined }>()
  const isBusy = starting !== undefined || wizard.isSaving
  const title = useStepHead(step)
  const place = from ? describeRoute(from).title : 'Week'
  return (
    <ScreenFrame titleId={titleId}>
      <ScreenHead
        kicker={
          <LinkButton data-track="back" disabled={isBusy} onClick={wizard.back}>
            ‹ {step === 'goal' ? place : 'Back'}
          </LinkButton>
        }
        heading={
          <ScreenTitle id={titleId} ref={title}>
            {isChange ? 'Change goal' : 'Set a goal'}
          </ScreenTitle>
        }
        lead={isChange && main && step === 'goal' && `Now: ${describeGoal(main, today)}. Change it below.`}
        actions={<Trail step={step} />}
      />
      <Context wizard={wizard} running={starting ? starting.running : wizard.running} isBusy={isBusy} />
      <Step wizard={wizard} onBusy={(busy) => setStarting(busy ? { running: wizard.running } : undefined)} />
      <AskBeforeLeaving
        hasUnsaved={wizard.hasUnsaved}
        title="Leave without saving the goal?"
        stay="Stay"
        leave="Leave"
      />
    </ScreenFrame>
  )
}

/** Each step begins at its top, as a screen of its own would. */
function useStepHead(step: WizardStep): RefObject<HTMLHeadingElement | null> {
  const title = useRef<HTMLHeadingElement>(null)
  const shown = useRef(step)
  useEffect(() => {
    if (shown.current === step) return
    shown.current = step
    scrollParentOf(title.current)?.scrollTo(0, 0)
    title.current?.focus({ preventScroll: true })
  }, [step])
  return title
}

function Step(props: { readonly wizard: GoalWizardState; readonly onBusy: (busy: boolean) => void }) {
  const { wizard, onBusy } = props
  switch (wizard.step) {
    case 'goal':
      return <GoalStep wizard={wizard} titleId={titleId} />
    case 'ask':
      return <AskStep wizard={wizard} />
    case 'pick':
      return <PlanPicker wizard={wizard} />
    case 'start': {
      const { target } = wizard
      return target === undefined || target === 'suggested' ? (
        <PlanStartStep wizard={wizard} onBusy={onBusy} />
      ) : (
        <LibraryPlanStart wizard={wizard} plan={target} onBusy={onBusy} />
      )
    }
  }
}

function Trail({ step }: { readonly step: WizardStep }) {
  const current = steps.findIndex((each) => each.step === step)
  return (
    <ol className={styles.trail} aria-label={`Step ${current + 1} of ${steps.length}`}>
      {steps.map(({ name }, index) => (
        <li key={name} aria-current={index === current ? 'step' : undefined}>
          {index + 1} · {name}
        </li>
      ))}
    </ol>
  )
}

/** The goal so far, and the plan that is on the calendar. */
function Context(props: {
  readonly wizard: GoalWizardState
  readonly running: PlanSchedule | undefined
  readonly isBusy: boolean
}) {
  const { wizard, running, isBusy } = props
  const { step, goal, words, library, main, today } = wizard
  const showsGoal = step !== 'goal' && goal !== undefined
  if (!showsGoal && !running) return null
  return (
    <div className={styles.context}>
      {showsGoal && (
        <Surface as="section" padding="sm" aria-label="Your goal">
          <Row justify="Between" gap={4}>
            <div>
              <Text size="caption" tone="quiet">
                Your goal
              </Text>
              <Text size="label">{words}</Text>
            </div>
            <LinkButton disabled={isBusy} onClick={wizard.backToGoal}>
              Change
            </LinkButton>
          </Row>
        </Surface>
      )}
      {running && (
        <PlanBanner
          plan={running}
          categoryPath={library?.find(({ id }) => id === running.planId)?.categoryPath ?? []}
          today={today}
          isGoal={step === 'goal' && (!main || main.kind === 'plan')}
        />
      )}
    </div>
  )
}
