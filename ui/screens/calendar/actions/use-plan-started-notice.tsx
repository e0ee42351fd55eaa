import { useRef } from 'react'
import { formatRelativeDay } from '#core/base/day-words.ts'
import { orLog } from '#core/base/or-log.ts'
import type { PlanSchedule } from '#core/contract/records/calendar-records.ts'
import { scheduleStartDate } from '#core/schedule/schedule-layout.ts'
import { countNoun } from '#core/words/numbers.ts'
import { schedulePlanTitle } from '#core/words/plan-names.ts'
import { weekdayListWords } from '#core/words/weekdays.ts'
import { useMountEffect } from '../../../kit/hooks/use-mount-effect.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import type { CalendarDesk } from './use-calendar-desk.ts'

/** Says once that a plan has just been started, and what it holds. */
export function usePlanStartedNotice(started: PlanSchedule | undefined, { say, today }: CalendarDesk): void {
  const { schedule, missed } = usePlatform()
  const told = useRef(false)
  useMountEffect(() => {
    if (!started || told.current) return
    told.current = true
    const { id, startDate, weekdays } = started
    const counted = orLog(
      schedule.remainingCount(id, startDate),
      '[ormelo:ui] could not count the plan’s rides',
    )
    const { paused } = missed.status.get()
    const start = paused ? 'when you’re back' : formatRelativeDay(scheduleStartDate(started), today)
    void counted.then((rides) =>
      say(
        <>
          <em>{schedulePlanTitle(started)}</em> starts {start}.
          {rides !== undefined && ` ${countNoun(rides, 'ride', 'rides')} on ${weekdayListWords(weekdays)}.`}
        </>,
      ),
    )
  })
}
