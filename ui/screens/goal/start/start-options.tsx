import { formatShortDate } from '#core/base/day-words.ts'
import type { Day } from '#core/base/days.ts'
import type { PlanSchedule } from '#core/contract/records/calendar-records.ts'
import { namedStarts, type StartsBesidePlan } from '#core/schedule/plan-start.ts'
import { schedulePlanTitle } from '#core/words/plan-names.ts'
import type { StartOption } from '../../plans/index.ts'

/** The named days to start on, in words. */
export function startOptions(options: {
  readonly today: Day
  readonly running: PlanSchedule | undefined
  readonly besideRunning: StartsBesidePlan
  readonly timed: Day | undefined
}): readonly [StartOption, ...StartOption[]] {
  const { today, running, besideRunning, timed } = options
  const plan = running && <em>{schedulePlanTitle(running)}</em>
  const words = {
    inPlace: <>In place of {plan}</>,
    afterPlan: <>After {plan}</>,
    nextMonday: 'Next Monday',
    timed: 'Timed for the event',
    today: 'Today',
  }
  const [first, ...rest] = namedStarts({ ...besideRunning, today, timed })
  const optionOf = ({ kind, date, forEvent }: typeof first): StartOption => {
    const day = formatShortDate(date, today)
    return {
      value: kind,
      date,
      label: (
        <>
          {words[kind]} · {day}
          {forEvent && kind !== 'timed' && ' · timed for the event'}
        </>
      ),
    }
  }
  return [optionOf(first), ...rest.map(optionOf)]
}
