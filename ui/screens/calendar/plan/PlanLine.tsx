import { formatDateRange } from '#core/base/day-words.ts'
import type { Day } from '#core/base/days.ts'
import type { PlanSchedule } from '#core/contract/records/calendar-records.ts'
import { scheduleEndDate, weeksOnCalendar } from '#core/schedule/schedule-layout.ts'
import { countNoun } from '#core/words/numbers.ts'
import { schedulePlanTitle } from '#core/words/plan-names.ts'
import { waitsForRider } from '#core/words/plans.ts'
import { Facts } from '../../../kit/Facts.tsx'
import { LinkButton } from '../../../kit/LinkButton.tsx'
import { useWay } from '../../../parts/way/way.ts'
import styles from './PlanLine.module.css'

/** Which plan it is and how long it lasts. */
export function PlanLine(props: {
  readonly plan: PlanSchedule
  readonly today: Day
  /** The plan waits for a rider who is ill or injured: nobody knows when it ends. */
  readonly isPaused: boolean
}) {
  const { plan, today, isPaused } = props
  const openPlan = useWay().to({ screen: 'plans', planId: plan.planId })
  return (
    <p className={styles.line}>
      <Facts>
        <em>{schedulePlanTitle(plan)}</em>
        {isPaused ? waitsForRider : formatDateRange(plan.startDate, scheduleEndDate(plan), today)}
        {countNoun(weeksOnCalendar(plan), 'week', 'weeks')}
        {openPlan && <LinkButton onClick={openPlan}>Plan details</LinkButton>}
      </Facts>
    </p>
  )
}
