import type { PlanSummary } from '#core/contract/records/plan-records.ts'
import { planCountsText, planWeeklyFacts, weeksCountText } from '#core/words/plans.ts'
import { CardButton } from '../../../kit/CardButton.tsx'
import { Chip } from '../../../kit/Chip.tsx'
import { Surface } from '../../../kit/Surface.tsx'
import { Text } from '../../../kit/Text.tsx'
import styles from './PlanCard.module.css'
import { PlanChips } from './PlanChips.tsx'
import { WeeklyLoadBars } from './WeeklyLoadBars.tsx'

interface PlanCardProps {
  readonly plan: PlanSummary
  readonly onOpen: (plan: PlanSummary) => void
  /** The load that a full bar stands for. */
  readonly scaleLoad: number
}

export function PlanCard({ plan, onOpen, scaleLoad }: PlanCardProps) {
  const weekly = planWeeklyFacts(plan)
  return (
    <Surface as="article" padding="none" interactive className={styles.card} aria-label={plan.name}>
      <h4 className={styles.name}>
        <CardButton data-track="plan" data-track-id={plan.id} onClick={() => onOpen(plan)}>
          {/* no line begins with the dash */}
          {plan.name.replace(' - ', '\u00a0- ')}
        </CardButton>
      </h4>
      <div className={styles.chips}>
        <PlanChips plan={plan} />
        <Chip tone="muted">{weeksCountText(plan)}</Chip>
      </div>
      <WeeklyLoadBars weekLoad={plan.weekLoad} scaleLoad={scaleLoad} />
      <Text as="div" size="small" tone="soft" tabular>
        {weekly && <p>{weekly}</p>}
        <p>{planCountsText(plan)}</p>
      </Text>
    </Surface>
  )
}
