import { formatRelativeDay } from '#core/base/day-words.ts'
import type { Day } from '#core/base/days.ts'
import { stripVolumeEnding } from '#core/words/plan-names.ts'
import type { NextPlan } from '#platform/schedule/first-week.ts'
import { planRoleWords } from './first-week-words.ts'
import { TermPopover } from './TermPopover.tsx'

interface ThenPlanLineProps {
  readonly after: NextPlan
  readonly today: Day
  /** Offers what the kind of plan means. */
  readonly explains?: boolean
}

const spokenWithVowel = [8, 11, 18]

/** Which plan follows the first week. */
export function ThenPlanLine({ after, today, explains = false }: ThenPlanLineProps) {
  const { words, meaning } = planRoleWords[after.role]
  const article = spokenWithVowel.includes(after.weeks) ? 'an' : 'a'
  return (
    <>
      Then from {formatRelativeDay(after.startDate, today)}, {article} {after.weeks}-week{' '}
      {explains && meaning ? <TermPopover term={words} meaning={meaning} /> : words} (
      <em>{stripVolumeEnding(after.name)}</em>).
    </>
  )
}
