import type { Day } from '#core/base/days.ts'
import type { PreviewedWorkout } from '#core/contract/records/schedule-views.ts'
import type { MissedStatus } from '#core/schedule/missed/missed-proposal.ts'
import { effortClass, plannedEffortOf } from '#core/schedule/planned-effort.ts'

/** What holds for a rider who has said that they are ill or injured. */
export const restWords = {
  ill: 'No rides until you’re better.',
  injured: 'No rides until you’re cleared.',
  easyOnly: 'Hard rides stay easy until you say you’re cleared.',
} as const

/** Why a planned ride is not offered today: of the rides to come only the next ones have been made easy. */
export function whyNotToday(
  row: PreviewedWorkout,
  { paused, injured }: MissedStatus,
  today: Day,
): string | undefined {
  if (paused) return restWords[paused.reason]
  const isHard = row.date > today && effortClass(plannedEffortOf(row)) !== 'easy'
  return injured === 'easy_only' && isHard ? restWords.easyOnly : undefined
}
