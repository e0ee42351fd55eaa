import { type ReactNode, useId } from 'react'
import { shortWeekdayNames } from '#core/base/day-words.ts'
import type { Plan } from '#core/contract/records/plan-records.ts'
import { formatDuration } from '#core/words/durations.ts'
import { formatCount } from '#core/words/numbers.ts'
import { capitalize, joinFacts } from '#core/words/phrases.ts'
import { planCategoryWords, planFactsLine, volumeLabels, weeksCountText } from '#core/words/plans.ts'
import { Button } from '../../../kit/Button.tsx'
import { Chip } from '../../../kit/Chip.tsx'
import { Facts } from '../../../kit/Facts.tsx'
import { Stack } from '../../../kit/Layout.tsx'
import { Screen } from '../../../kit/Screen.tsx'
import { Text } from '../../../kit/Text.tsx'
import { Paragraphs } from './Paragraphs.tsx'
import { PlanChips } from './PlanChips.tsx'
import styles from './PlanDetail.module.css'
import { PlanWeekRow } from './PlanWeekRow.tsx'

interface PlanDetailProps {
  readonly plan: Plan
  readonly onBack: () => void
  readonly onStart?: () => void
  /** Stands before all else. */
  readonly children?: ReactNode
}

/** A plan of the library, laid out day by day. */
export function PlanDetail({ plan, onBack, onStart, children }: PlanDetailProps) {
  const id = useId()
  const path = planCategoryWords(plan.categoryPath, ' › ')
  const total = `${formatDuration(plan.cyclingSeconds)} in all · Load ${formatCount(Math.round(plan.cyclingLoad))}`
  return (
    <Screen
      titleId={id}
      title={plan.name}
      kicker={
        <>
          <Button variant="ghost" flush="start" onClick={onBack}>
            ‹ Back to plans
          </Button>
          {path && <p className={styles.path}>{path}</p>}
        </>
      }
      actions={
        onStart && (
          <Button variant="primary" size="large" onClick={onStart}>
            Start this plan
          </Button>
        )
      }
    >
      {children}
      <div className={styles.about}>
        <div className={styles.chips}>
          <Chip tone="solid">{capitalize(plan.phase)}</Chip>
          <Chip>{weeksCountText(plan)}</Chip>
          {plan.volume && <Chip>{volumeLabels[plan.volume]}</Chip>}
          <PlanChips plan={plan} />
        </div>
        <Text tone="soft" tabular>
          <Facts>{joinFacts(planFactsLine(plan), total)}</Facts>
        </Text>
        <Paragraphs text={plan.description} />
      </div>
      <Stack gap={4}>
        <div className={styles.head} aria-hidden="true">
          <span>Week</span>
          {shortWeekdayNames.map((name) => (
            <span key={name}>{name}</span>
          ))}
        </div>
        {plan.weeks.map((week) => (
          <PlanWeekRow key={week.id} week={week} />
        ))}
      </Stack>
    </Screen>
  )
}
