import { type ReactNode, type RefObject, useEffect, useRef } from 'react'
import type { Day } from '#core/base/days.ts'
import type { InputIssue } from '#core/training/goals/goal-input.ts'
import { type ChosenGoalKind, describeGoalEnd, goalKinds, justRiding } from '#core/words/goals.ts'
import { CardChoice } from '../../../kit/form/CardChoice.tsx'
import { Row, Stack } from '../../../kit/Layout.tsx'
import { Surface } from '../../../kit/Surface.tsx'
import { Text } from '../../../kit/Text.tsx'
import { LogoMark } from '../../../parts/theme/LogoMark.tsx'
import { EventFields } from './EventFields.tsx'
import styles from './GoalEditor.module.css'
import { GoalEnd } from './GoalLines.tsx'
import type { GoalAnswers } from './goal-answers.ts'
import { NumberFields } from './NumberFields.tsx'

interface GoalEditorProps {
  readonly answers: GoalAnswers
  readonly onChange: (part: Partial<GoalAnswers>) => void
  readonly today: Day
  readonly titleId: string
  readonly issues: readonly InputIssue[]
  /** When the rider's rides stop, for one who may come back from a break. */
  readonly breakNote: string | undefined
  /** What becomes of the goal and the plan of a rider who wants neither. */
  readonly ownRides: ReactNode
}

/** What the rider trains for: the kinds on one side, what the chosen one needs to know on the other. */
export function GoalEditor(props: GoalEditorProps) {
  const { answers, onChange, titleId, breakNote } = props
  const options = [...goalKinds, { value: 'own' as const, ...justRiding }].map(({ meaning, ...card }) => ({
    ...card,
    description: meaning,
    note: card.value === 'comeback' && breakNote && (
      <Row as="span" gap={1}>
        <LogoMark className={styles.logo} /> {breakNote}
      </Row>
    ),
  }))
  const chosen = options.find(({ value }) => value === answers.kind)
  const answer = useShownAnswer(answers.kind)
  return (
    <div className={styles.panes}>
      <CardChoice
        stacked
        aria-labelledby={titleId}
        options={options}
        value={answers.kind}
        track="goal"
        onChange={(kind) => onChange({ kind })}
      />
      {chosen ? (
        <Surface as="section" padding="lg" title={chosen.title} ref={answer} className={styles.answer}>
          <Stack gap={5}>
            <Answer {...props} kind={chosen.value} />
          </Stack>
        </Surface>
      ) : (
        <Surface as="section" padding="lg" aria-label="Your answer" className={styles.none}>
          <Text tone="quiet">Choose a goal on the left</Text>
        </Surface>
      )}
    </div>
  )
}

/** In a narrow window what the chosen kind asks stands under all of them: it comes into view. */
function useShownAnswer(kind: GoalAnswers['kind']): RefObject<HTMLElement | null> {
  const answer = useRef<HTMLElement>(null)
  const shown = useRef(kind)
  useEffect(() => {
    if (shown.current === kind) return
    shown.current = kind
    const { matches: isStill } = matchMedia('(prefers-reduced-motion: reduce)')
    answer.current?.scrollIntoView({ block: 'nearest', behavior: isStill ? 'instant' : 'smooth' })
  }, [kind])
  return answer
}

function Answer({ kind, ...props }: GoalEditorProps & { readonly kind: ChosenGoalKind | 'own' }) {
  switch (kind) {
    case 'event':
      return <EventFields {...props} />
    case 'number':
      return <NumberFields {...props} />
    case 'fitness':
      return (
        <GoalEnd>
          <strong>Lasts</strong> {describeGoalEnd({ kind }, props.today)}.
        </GoalEnd>
      )
    case 'comeback':
      return (
        <GoalEnd>
          <strong>Easy back in:</strong> until your first test, about 3 weeks from now.
        </GoalEnd>
      )
    case 'own':
      return props.ownRides
  }
}
