import type { Day } from '#core/base/days.ts'
import type { AffectedSchedule } from '#core/contract/records/schedule-views.ts'
import { schedulePlanTitle } from '#core/words/plan-names.ts'
import { describePlanReplacement } from '#core/words/plans.ts'
import { Notice } from '../../../kit/Notice.tsx'
import { stripFailurePrefix } from '../../../kit/operations/strip-failure-prefix.ts'
import { planStartFailures } from './use-plan-start.ts'

/** What starting a plan takes off the calendar. */
export function PlansThatEnd(props: {
  readonly affected: readonly AffectedSchedule[]
  /** Nothing while no day to start on is picked. */
  readonly startDate: Day | undefined
  readonly today: Day
  /** Why it could not be found out. */
  readonly error: string | undefined
}) {
  const { affected, startDate, today, error } = props
  return (
    <>
      {affected.map(({ schedule, remaining }) => (
        <Notice
          key={schedule.id}
          tone="warning"
          title={
            <>
              <em>{schedulePlanTitle(schedule)}</em> is already on your calendar
            </>
          }
        >
          {describePlanReplacement(startDate, remaining, today)}
        </Notice>
      ))}
      {error !== undefined && (
        <Notice tone="warning" title={planStartFailures.affected}>
          {stripFailurePrefix(error, planStartFailures.affected)} Starting this plan ends any plan still on
          your calendar from that day on.
        </Notice>
      )}
    </>
  )
}
