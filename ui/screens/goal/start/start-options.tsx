import { formatShortDate } from '#core/base/day-words.ts'
import type { Day } from '#core/base/days.ts'
import type { PlanSchedule } from '#core/contract/records/calendar-records.ts'
import { namedStarts } from '#core/schedule/plan-start.ts'
import { schedulePlanTitle } from '#core/words/plan-names.ts'
import type { StartOption } from '../../plans/index.ts'

/** The named days to start on, in words. */
export function startOptions(options: {
  readonly today: Day
  readonly running: PlanSchedule | undefined
  readonly afterRunning: Day | undefined
  readonly timed: Day | undefined
}): readonly [StartOption, ...StartOption[]] {
  const { today, running, afterRunning: afterPlan, timed } = options
  const [first, ...rest] = namedStarts({ today, afterPlan, timed })
  const optionOf = ({ kind, date, forEvent }: typeof first): StartOption => {
    const day = formatShortDate(date, today)
    const words = { nextMonday: 'Next Monday', timed: 'Timed for the event', today: 'Today' }
    return {
      value: kind,
      date,
      label: (
        <>
          {kind === 'afterPlan' ? <>After {running && <em>{schedulePlanTitle(running)}</em>}</> : words[kind]}{' '}
          · {day}
          {forEvent && kind !== 'timed' && ' · timed for the event'}
        </>
      ),
    }
  }
  return [optionOf(first), ...rest.map(optionOf)]
}
