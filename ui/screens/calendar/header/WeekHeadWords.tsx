import type { ReactNode } from 'react'
import { formatShortDate } from '#core/base/day-words.ts'
import type { Day } from '#core/base/days.ts'
import { Button } from '../../../kit/Button.tsx'
import { classes } from '../../../kit/classes.ts'
import { LinkButton } from '../../../kit/LinkButton.tsx'
import { ScreenTitle } from '../../../kit/ScreenTitle.tsx'
import { VisuallyHidden } from '../../../kit/VisuallyHidden.tsx'
import styles from './WeekHeader.module.css'
import type { WeekHeaderProps } from './WeekHeader.tsx'
import type { WeekHead } from './week-head.ts'

export const weekTitleId = 'week-title'

type WeekHeadWordsProps = Pick<
  WeekHeaderProps,
  'head' | 'today' | 'planOnCard' | 'onStartPlan' | 'onSetGoal' | 'onPickRide'
>

/** The calendar's title, and one line on the week. */
export function WeekHeadWords(props: WeekHeadWordsProps) {
  const { head, planOnCard = false } = props
  if (!head) {
    return (
      <div className={styles.words} aria-busy="true">
        <HiddenTitle />
        <span className={styles.bar} />
        <span className={styles.bar} />
      </div>
    )
  }
  if (planOnCard && (head.kind === 'goalAndPlan' || head.kind === 'plan')) {
    // what is said of the week stands in for a title, where anything is
    const untitled = head.kind === 'plan' && (head.line ?? head.soFar) !== undefined
    return (
      <div className={classes(styles.words, untitled && styles.untitled)}>
        {untitled ? <HiddenTitle /> : <Title>{head.kind === 'plan' ? 'Week' : head.goal}</Title>}
        {head.line && <p className={styles.line}>{head.line}</p>}
        {head.soFar && <p className={styles.soFar}>{head.soFar}</p>}
      </div>
    )
  }
  return <div className={styles.words}>{wordsOf(head, props)}</div>
}

function wordsOf(
  head: WeekHead,
  { today, onStartPlan, onSetGoal, onPickRide }: WeekHeadWordsProps,
): ReactNode {
  const date = (day: Day) => formatShortDate(day, today)
  switch (head.kind) {
    case 'goalAndPlan':
      return (
        <>
          <Title>
            {head.goal} · week {head.week} of {head.of}
          </Title>
          {head.line && <p className={styles.line}>{head.line}</p>}
          <p className={styles.soFar}>
            {head.soFar && `${head.soFar} · `}
            <em>{head.plan}</em>
          </p>
        </>
      )
    case 'plan':
      return (
        <>
          <Title>
            <em>{head.plan}</em> · week {head.week} of {head.of}
          </Title>
          {head.line && <p className={styles.line}>{head.line}</p>}
          <p className={styles.soFar}>
            {head.soFar ? `${head.soFar} · the` : 'The'} plan {head.until < today ? 'ended' : 'ends'}{' '}
            {date(head.until)}
          </p>
        </>
      )
    case 'goal':
      return (
        <>
          <Title>
            {head.goal}
            {head.weeksAway !== undefined && (
              <span className={styles.dim}>
                {' '}
                · {head.weeksAway} {head.weeksAway === 1 ? 'week' : 'weeks'} away
              </span>
            )}
          </Title>
          <p className={styles.line}>
            No plan yet
            {onStartPlan && (
              <>
                {' '}
                · <LinkButton onClick={onStartPlan}>Start one</LinkButton>
              </>
            )}
          </p>
        </>
      )
    case 'upcoming':
      return (
        <Title>
          {head.goal && `${head.goal} · `}
          <em>{head.plan}</em> starts {date(head.starts)}
        </Title>
      )
    case 'finished': {
      const onNext = onSetGoal ?? onStartPlan
      return (
        <Title>
          <em>{head.plan}</em> finished {date(head.ended)}
          {onNext && (
            <>
              {' '}
              · <LinkButton onClick={onNext}>What next?</LinkButton>
            </>
          )}
        </Title>
      )
    }
    case 'none':
      return (
        <>
          <Title>No plan yet</Title>
          <div className={classes(styles.actions, styles.first)}>
            {onSetGoal && <Button onClick={onSetGoal}>Set a goal</Button>}
            {onStartPlan && (
              <Button variant="primary" onClick={onStartPlan}>
                Start a plan
              </Button>
            )}
            {onPickRide && (
              <Button variant="ghost" onClick={onPickRide}>
                Pick a ride…
              </Button>
            )}
          </div>
        </>
      )
  }
}

function Title({ children }: { readonly children: ReactNode }) {
  return <ScreenTitle id={weekTitleId}>{children}</ScreenTitle>
}

function HiddenTitle() {
  return (
    <VisuallyHidden>
      <ScreenTitle id={weekTitleId}>Week</ScreenTitle>
    </VisuallyHidden>
  )
}
