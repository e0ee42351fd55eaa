import { useState } from 'react'
import { formatRelativeDay } from '#core/base/day-words.ts'
import type { PlanSchedule } from '#core/contract/records/calendar-records.ts'
import type { Plan } from '#core/contract/records/plan-records.ts'
import { scheduleStartDate } from '#core/schedule/schedule-layout.ts'
import { schedulePlanTitle } from '#core/words/plan-names.ts'
import { useToday } from '../../kit/hooks/use-clock.tsx'
import { Notice } from '../../kit/Notice.tsx'
import { usePlatform } from '../../parts/services/use-platform.tsx'
import { useWay } from '../../parts/way/way.ts'
import { PlanDetail } from './library/PlanDetail.tsx'
import { PlanList } from './library/PlanList.tsx'
import { useOpenedPlan } from './library/use-opened-plan.ts'
import { StartPlanDialog } from './start/StartPlanDialog.tsx'

/** The library of training plans, and one of them in the list's place. */
export function PlansScreen() {
  const { missed } = usePlatform()
  const way = useWay()
  const place = useOpenedPlan()
  const { opened } = place
  const [starting, setStarting] = useState<Plan>()
  const [started, setStarted] = useState<PlanSchedule>()
  const notice = started && <StartedNotice schedule={started} onDismiss={() => setStarted(undefined)} />
  return (
    <div ref={place.frame}>
      {/* who came for a plan sees that plan first, not the list behind it */}
      <div hidden={opened !== undefined || place.isArriving}>
        <PlanList place={place}>{!opened && notice}</PlanList>
      </div>
      {opened && (
        <div data-plan-detail="">
          <PlanDetail
            plan={opened}
            onBack={place.close}
            onStart={() => {
              setStarted(undefined)
              setStarting(opened)
            }}
          >
            {notice}
          </PlanDetail>
        </div>
      )}
      {starting && (
        <StartPlanDialog
          plan={starting}
          onClose={() => setStarting(undefined)}
          onStarted={(schedule) => {
            setStarting(undefined)
            // while the rider is off sick its rides lie months ahead
            const week = missed.status.get().paused ? schedule.startDate : scheduleStartDate(schedule)
            const openWeek = way.to({ screen: 'week', week }, { planStarted: schedule })
            // the calendar says so itself
            if (openWeek) openWeek()
            else setStarted(schedule)
          }}
        />
      )}
    </div>
  )
}

function StartedNotice(props: { readonly schedule: PlanSchedule; readonly onDismiss: () => void }) {
  const { schedule, onDismiss } = props
  const today = useToday()
  return (
    <Notice
      tone="success"
      title={`On your calendar from ${formatRelativeDay(scheduleStartDate(schedule), today)}`}
      onDismiss={onDismiss}
    >
      {schedulePlanTitle(schedule)} is scheduled. Rides you do from the calendar mark their day done.
    </Notice>
  )
}
