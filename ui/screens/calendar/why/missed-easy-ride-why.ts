import { formatShortDate } from '#core/base/day-words.ts'
import type { Day } from '#core/base/days.ts'
import type { ScheduledWorkout } from '#core/contract/records/calendar-records.ts'
import { rideDayPhrase } from '#core/words/planned-rides.ts'
import { ruleReasons } from '../../../parts/why/rule-reasons.ts'
import type { WhyModel } from '../../../parts/why/why-model.ts'

/** Why a missed easy ride is left behind. */
export function missedEasyRideWhy(row: ScheduledWorkout, today: Day): WhyModel {
  const day = formatShortDate(row.date, today)
  return {
    about: `a missed ride, ${day}`,
    title: 'Do I need to make it up?',
    saw: { head: ['When', 'What Ormelo saw'], rows: [[day, `${rideDayPhrase(row)}, missed`]] },
    rule: {
      says: 'Coaches leave a missed easy ride behind and keep the hard rides on their days.',
      more: ruleReasons.L3.source,
    },
    suggests:
      'No. Missing one easy ride costs you very little, and squeezing it in elsewhere would cut the rest you need around your hard rides.',
  }
}
