import { type RefObject, useEffect, useRef, useState } from 'react'
import type { PlanSchedule } from '#core/contract/records/calendar-records.ts'
import { describeGoal } from '#core/words/goals.ts'
import { Button } from '../../kit/Button.tsx'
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
import styles from './GoalFlow.module.css'
import { GoalStep } from './GoalStep.tsx'
import { PlanBanner } from './PlanBanner.tsx'
import { PlanPicker } from './plans/PlanPicker.tsx'
import { LibraryPlanStart } from './start/LibraryPlanStart.tsx'
import { PlanStartStep } from './start/PlanStartStep.tsx'
import { type GoalFlowState, type GoalFlowStep, useGoalFlow } from './use-goal-flow.ts'

const goalFlowSteps: readonly { readonly step: GoalFlowStep; readonly name: string }[] = [
  { step: 'goal', name: 'The goal' },
  { step: 'ask', name: 'A plan?' },
  { step: 'pick', name: 'Pick a plan' },
  { step: 'start', name: 'When it starts' },
]
const titleId = 'goal-title'

export function GoalFlow({ isChange }: { readonly isChange: boolean }) {
  const flow = useGoalFlow(isChange)
  const { from } = useWay()
  const { step, main, today } = flow
  /** While plans begin, with the one that ran before: what is on the calendar then is told when all are there. */
  const [starting, setStarting] = useState<{ readonly running: PlanSchedule | undefined }>()
  const isBusy = starting !== undefined || flow.isSaving
  const title = useStepHead(step)
  const place = from ? describeRoute(from).title : 'Week'
  return (
    <ScreenFrame titleId={titleId}>
      <ScreenHead
        kicker={
          <Button variant="ghost" flush="start" data-track="back" disabled={isBusy} onClick={flow.back}>
            ‹ {step === 'goal' ? place : 'Back'}
          </Button>
        }
        heading={
          <ScreenTitle id={titleId} ref={title}>
            {isChange ? 'Change goal' : 'Set a goal'}
          </ScreenTitle>
        }
        lead={isChange && main && step === 'goal' && `Now: ${describeGoal(main, today)}. Change it below.`}
        actions={<Trail step={step} />}
      />
      <Context flow={flow} running={starting ? starting.running : flow.running} isBusy={isBusy} />
      <Step flow={flow} onBusy={(busy) => setStarting(busy ? { running: flow.running } : undefined)} />
      <AskBeforeLeaving
        hasUnsaved={flow.hasUnsaved}
        stepBack={() => {
          const canStep = step !== 'goal' && !isBusy
          if (canStep) flow.back()
          return canStep
        }}
        title="Leave without saving the goal?"
        stay="Stay"
        leave="Leave"
      />
    </ScreenFrame>
  )
}

/** Each step begins at its top, as a screen of its own would. */
function useStepHead(step: GoalFlowStep): RefObject<HTMLHeadingElement | null> {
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

function Step(props: { readonly flow: GoalFlowState; readonly onBusy: (busy: boolean) => void }) {
  const { flow, onBusy } = props
  switch (flow.step) {
    case 'goal':
      return <GoalStep flow={flow} titleId={titleId} />
    case 'ask':
      return <AskStep flow={flow} />
    case 'pick':
      return <PlanPicker flow={flow} />
    case 'start': {
      const { target } = flow
      return target === undefined || target === 'suggested' ? (
        <PlanStartStep flow={flow} onBusy={onBusy} />
      ) : (
        <LibraryPlanStart flow={flow} plan={target} onBusy={onBusy} />
      )
    }
  }
}

function Trail({ step }: { readonly step: GoalFlowStep }) {
  const current = goalFlowSteps.findIndex((each) => each.step === step)
  return (
    <ol className={styles.trail} aria-label={`Step ${current + 1} of ${goalFlowSteps.length}`}>
      {goalFlowSteps.map(({ name }, index) => (
        <li key={name} aria-current={index === current ? 'step' : undefined}>
          {index + 1} · {name}
        </li>
      ))}
    </ol>
  )
}

/** The goal so far, and the plan that is on the calendar. */
function Context(props: {
  readonly flow: GoalFlowState
  readonly running: PlanSchedule | undefined
  readonly isBusy: boolean
}) {
  const { flow, running, isBusy } = props
  const { step, goal, words, library, main, today } = flow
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
            <LinkButton disabled={isBusy} onClick={flow.backToGoal}>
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
