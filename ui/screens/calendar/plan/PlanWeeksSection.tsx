import { type ReactNode, useId } from 'react'
import { formatDayMonth, formatShortDate } from '#core/base/day-words.ts'
import { addDays, type Day, mondayOf } from '#core/base/days.ts'
import type { PlanSchedule } from '#core/contract/records/calendar-records.ts'
import type { CalendarWeek } from '#core/contract/records/schedule-views.ts'
import { formatShortDuration } from '#core/words/durations.ts'
import { schedulePlanTitle } from '#core/words/plan-names.ts'
import { classes } from '../../../kit/classes.ts'
import { Icon } from '../../../kit/Icon.tsx'
import { Surface } from '../../../kit/Surface.tsx'
import { Text } from '../../../kit/Text.tsx'
import { breakTitle } from '../sheets/break-words.ts'
import { PlanWeekBars } from './PlanWeekBars.tsx'
import styles from './PlanWeeksSection.module.css'
import {
  type GoalMarker,
  isGoalWeek,
  type PlanWeekModel,
  planWeeksOf,
  planWeeksToCome,
} from './plan-weeks.ts'

interface PlanWeeksSectionProps {
  /** Where the rider is in the plan. */
  readonly where: string
  readonly plan: PlanSchedule
  /** Absent while they load. */
  readonly weeks?: readonly CalendarWeek[] | undefined
  /** The Monday of the week that is looked at. */
  readonly shown: Day
  readonly today: Day
  readonly goal?: GoalMarker | undefined
  /** Nobody knows when the weeks to come begin. */
  readonly isPaused: boolean
  readonly menu?: ReactNode
  readonly onOpenWeek: (monday: Day) => void
}

/** The plan's weeks as a strip over the days of one of them. */
export function PlanWeeksSection(props: PlanWeeksSectionProps) {
  const { plan, where, weeks, today, goal, menu } = props
  const titleId = useId()
  const planWeeks = weeks ? planWeeksOf(weeks, plan.id, today) : planWeeksToCome(plan)
  const last = planWeeks.at(-1)
  return (
    <Surface as="section" padding="sm" aria-labelledby={titleId} aria-busy={!weeks || undefined}>
      <header className={styles.head}>
        <div>
          <Text id={titleId} as="h2" size="subheading">
            <em>{schedulePlanTitle(plan)}</em>
          </Text>
          <Text size="small" tone="soft">
            {where}
          </Text>
        </div>
        {menu}
      </header>
      <ol className={styles.weeks} aria-label="The plan’s weeks">
        {planWeeks.map((week) => (
          <li key={week.monday}>
            <StripWeek {...props} week={week} read={weeks !== undefined} />
          </li>
        ))}
      </ol>
      {goal && last && goal.date > addDays(last.monday, 6) && (
        <p className={styles.goal}>
          <Icon name="flag" /> {goal.words}
        </p>
      )}
    </Surface>
  )
}

/** Left out in a narrow window. */
const weekWord = 'Week '
/** What the rider calls their days off, if it fits under a week. */
const longestTag = 9

function StripWeek(props: PlanWeeksSectionProps & { readonly week: PlanWeekModel; readonly read: boolean }) {
  const { week, read, shown, today, goal, isPaused, onOpenWeek } = props
  const { monday, firstDay, name, seconds, load, status } = week
  const isShown = monday === shown
  const isThisWeek = monday === mondayOf(today)
  const hasGoal = isGoalWeek(week, goal)
  const daysOff = week.daysOff && week.daysOff.length > longestTag ? 'Days off' : week.daysOff
  const said = isThisWeek ? 'This week' : hasGoal ? 'Goal' : (daysOff ?? (week.isRecovery && 'Recovery'))
  const isDated = !(isPaused && monday > today)
  const days =
    isDated && `${formatShortDate(firstDay, today)} to ${formatShortDate(addDays(monday, 6), today)}`
  const figures = [formatShortDuration(seconds), `Load ${Math.round(load)}`]
  const spoken = [
    name,
    days,
    isThisWeek && 'this week',
    week.isRecovery && 'recovery week',
    week.daysOff && breakTitle(week.daysOff),
    hasGoal && goal?.words,
    ...(read ? figures : []),
    status?.replaceAll(' · ', ', '),
  ]
  return (
    <button
      type="button"
      className={classes(styles.week, isShown && styles.shown)}
      aria-current={isShown ? 'true' : undefined}
      aria-label={spoken.filter(Boolean).join(', ')}
      title={read ? [days, ...figures].filter(Boolean).join(' · ') : undefined}
      data-track="plan-week"
      data-track-id={monday}
      onClick={() => onOpenWeek(monday)}
    >
      <PlanWeekBars week={week} today={today} />
      <span className={styles.number}>
        {name.startsWith(weekWord) && <span className={styles.word}>{weekWord}</span>}
        {name.replace(weekWord, '')}
      </span>
      <span className={classes(styles.tag, Boolean(said) && styles.said)}>
        {said === 'Goal' && <Icon name="flag" />} {said || (isDated && formatDayMonth(firstDay))}
      </span>
    </button>
  )
}
