import { Flag } from 'lucide-react'
import { formatShortDate } from '#core/base/day-words.ts'
import type { Day } from '#core/base/days.ts'
import type { GoalInput } from '#core/training/goals/goal-input.ts'
import { eventKindWords } from '#core/words/goals.ts'
import { countNoun } from '#core/words/numbers.ts'
import { planCategoryPath } from '#core/workouts/plan-categories.ts'
import { classes } from '../../../kit/classes.ts'
import { Text } from '../../../kit/Text.tsx'
import { CategoryChip } from '../CategoryChip.tsx'
import styles from './PlanTimeline.module.css'
import { type PlanSegment, timelineDate } from './plan-segments.ts'

/** The plans that lead to a goal, as wide as they are long. */
export function PlanTimeline(props: {
  readonly segments: readonly PlanSegment[]
  readonly goal: GoalInput
  readonly today: Day
}) {
  const { segments, goal, today } = props
  const weeks = Math.round(segments.reduce((sum, { days }) => sum + days, 0) / 7)
  const event = goal.kind === 'event' && {
    label: eventKindWords[goal.eventKind ?? 'other'],
    date: formatShortDate(goal.date, today),
  }
  return (
    <figure className={styles.timeline}>
      <figcaption>
        <Text size="small" tone="soft">
          <strong>Week by week</strong> {countNoun(weeks, 'week', 'weeks')}
          {event && ', then the event'}
        </Text>
      </figcaption>
      <ol aria-label="The weeks, in order" className={styles.segments}>
        {segments.map(({ key, name, label, days, isLead, categoryKey, startDate }) => (
          <li key={key} className={styles.segment} style={{ flexGrow: Math.max(1, Math.round(days / 7)) }}>
            <div className={classes(styles.box, isLead && styles.lead)}>
              <em>{name}</em>
              <span className={styles.label}>{label}</span>
              <CategoryChip path={planCategoryPath(categoryKey)} />
            </div>
            <span className={styles.date} aria-hidden="true">
              {timelineDate(startDate, today)}
            </span>
          </li>
        ))}
        {event && (
          <li className={styles.event} aria-label={`${event.label}, ${event.date}`}>
            <div className={styles.flag}>
              <Flag aria-hidden="true" />
            </div>
            <span className={styles.date} aria-hidden="true">
              <b>{event.label}</b> {event.date}
            </span>
          </li>
        )}
      </ol>
    </figure>
  )
}
