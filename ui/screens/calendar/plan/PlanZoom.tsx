import type { PlanSchedule } from '#core/contract/records/calendar-records.ts'
import { Button } from '../../../kit/Button.tsx'
import { EmptyState } from '../../../kit/EmptyState.tsx'
import { LoadingLine } from '../../../kit/LoadingLine.tsx'
import { Notice } from '../../../kit/Notice.tsx'
import { useIsPlanPaused } from '../../../parts/services/use-is-plan-paused.ts'
import { useWay } from '../../../parts/way/way.ts'
import type { CalendarHost } from '../actions/calendar-host.ts'
import type { CalendarView } from '../view/use-calendar-view.ts'
import { PlanWeekList } from './PlanWeekList.tsx'
import type { GoalMarker } from './plan-weeks.ts'

export function PlanZoom(props: {
  readonly view: CalendarView
  readonly host: CalendarHost
  readonly active: PlanSchedule | undefined
  readonly goal: GoalMarker | undefined
}) {
  const { view, host, active, goal } = props
  const way = useWay()
  const isPaused = useIsPlanPaused()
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
  return (
    <PlanWeekList
      weeks={view.load.weeks}
      scheduleId={active.id}
      today={today}
      goal={goal}
      isPaused={isPaused}
      onOpenWeek={host.goToWeek}
    />
  )
}
