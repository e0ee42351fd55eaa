import type { Day } from '#core/base/days.ts'
import type { ScheduledWorkout } from '#core/contract/records/calendar-records.ts'
import type { MissedProposal } from '#core/schedule/missed/missed-proposal.ts'
import { plannedEffortOf } from '#core/schedule/planned-effort.ts'
import { type MissedQuestion, missedQuestionCard } from '#core/words/missed/missed-question.ts'

/** The proposal about missed rides, while the rider has not answered it. */
export function openQuestionOf(proposal: MissedProposal | undefined): MissedProposal | undefined {
  return proposal && !proposal.answered ? proposal : undefined
}

/** What the rider is asked when they open today's ride. */
export function missedQuestionFor(
  row: ScheduledWorkout,
  proposal: MissedProposal | undefined,
  today: Day,
): MissedQuestion | undefined {
  const open = openQuestionOf(proposal)
  if (!open || row.date !== today) return undefined
  const isAbout =
    open.todayRide?.id === row.id ||
    open.changes.some((change) => change.row?.id === row.id || change.movedRow?.id === row.id)
  return isAbout ? missedQuestionCard(open, today, { todayRide: plannedEffortOf(row) }) : undefined
}

/** Whether the open proposal would change what is ridden today. */
export function asksAboutToday(proposal: MissedProposal | undefined, today: Day): boolean {
  return Boolean(
    openQuestionOf(proposal)?.changes.some(
      ({ date, movedRow, pick }) => date === today && (movedRow !== undefined || pick !== undefined),
    ),
  )
}
