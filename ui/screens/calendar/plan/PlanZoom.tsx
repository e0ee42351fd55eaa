import { formatDateRange } from '#core/base/day-words.ts'
import type { PlanSchedule } from '#core/contract/records/calendar-records.ts'
import { scheduleEndDate, weeksOnCalendar } from '#core/schedule/schedule-layout.ts'
import { countNoun } from '#core/words/numbers.ts'
import { schedulePlanTitle } from '#core/words/plan-names.ts'
import { Button } from '../../../kit/Button.tsx'
import { EmptyState } from '../../../kit/EmptyState.tsx'
import { Facts } from '../../../kit/Facts.tsx'
import { LinkButton } from '../../../kit/LinkButton.tsx'
import { LoadingLine } from '../../../kit/LoadingLine.tsx'
import { Notice } from '../../../kit/Notice.tsx'
import { useWay } from '../../../parts/way/way.ts'
import type { CalendarHost } from '../actions/calendar-host.ts'
import type { CalendarView } from '../view/use-calendar-view.ts'
import { PlanWeekList } from './PlanWeekList.tsx'
import styles from './PlanZoom.module.css'
import type { GoalMarker } from './plan-weeks.ts'

export function PlanZoom(props: {
  readonly view: CalendarView
  readonly host: CalendarHost
  readonly active: PlanSchedule | undefined
  readonly goal: GoalMarker | undefined
}) {
  const { view, host, active, goal } = props
  const way = useWay()
  const { today } = host.desk
  if (!active) {
    const openPlans = way.to({ screen: 'plans' })
    return (
      <EmptyState
        title="No plan yet."
        action={openPlans && <Button onClick={openPlans}>Start a plan</Button>}
      />
    )
  }
  if (view.failed) {
    return (
      <Notice
        tone="error"
        title="Your plan didn’t load. Your rides are safe."
        onRetry={() => void view.reload()}
      />
    )
  }
  if (!view.load) return <LoadingLine>Loading the plan…</LoadingLine>
  const openPlan = way.to({ screen: 'plans', planId: active.planId })
  return (
    <>
      <p className={styles.line}>
        <Facts>
          <em>{schedulePlanTitle(active)}</em>
          {formatDateRange(active.startDate, scheduleEndDate(active), today)}
          {countNoun(weeksOnCalendar(active), 'week', 'weeks')}
          {openPlan && <LinkButton onClick={openPlan}>Plan details</LinkButton>}
        </Facts>
      </p>
      <PlanWeekList
        weeks={view.load.weeks}
        scheduleId={active.id}
        today={today}
        goal={goal}
        onOpenWeek={host.goToWeek}
      />
    </>
  )
}
