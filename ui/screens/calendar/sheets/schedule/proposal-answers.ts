import type { WeekSlot } from '#core/contract/records/athlete-records.ts'
import type { DayChange } from '#core/schedule/day-change.ts'
import type { WeekQuestion } from '#core/schedule/rhythm/week-question.ts'

/** What the rider has said to a proposal since the sheet was opened. */
export interface AnsweredProposal {
  readonly what: 'switched' | 'kept'
  readonly words: string
}

export type AnsweredProposals = ReadonlyMap<ProposalDayKey, AnsweredProposal>

export interface ProposalInFlight {
  readonly proposal: WeekQuestion
  readonly answer: 'switch' | 'keep'
  readonly choice?: number | undefined
}

/** Eating before rides concerns no single day. */
type ProposalDayKey = number | 'eating'

export function proposalDayKey(proposal: Pick<WeekQuestion, 'kind' | 'weekday'>): ProposalDayKey {
  return isDetailOnlyProposal(proposal) ? 'eating' : proposal.weekday
}

/** It leaves open whether and how long the rider rides on a day. */
function isDetailOnlyProposal({ kind }: Pick<WeekQuestion, 'kind'>): boolean {
  return kind === 'week.eat_before'
}

/** The first proposal of each weekday about whether and how long the rider rides then. */
export function proposalsByDay(proposals: readonly WeekQuestion[]): ReadonlyMap<number, WeekQuestion> {
  const byDay = new Map<number, WeekQuestion>()
  for (const proposal of proposals) {
    if (!isDetailOnlyProposal(proposal) && !byDay.has(proposal.weekday)) {
      byDay.set(proposal.weekday, proposal)
    }
  }
  return byDay
}

export function hasProposalsToShow(proposals: readonly WeekQuestion[], answered: AnsweredProposals): boolean {
  return proposalsByDay(proposals).size > 0 || [...answered.keys()].some((key) => key !== 'eating')
}

/** What the editor opens with when the rider wants to change a proposal before taking it. */
export function draftFromProposal({ change }: WeekQuestion, slot: WeekSlot | undefined): DayChange {
  const minutes = change.minutes ?? slot?.minutes
  return {
    kind: change.kind ?? slot?.kind ?? 'ride',
    ...(minutes === undefined ? {} : { minutes }),
    ...(change.eatBefore ? { eatBefore: change.eatBefore } : {}),
  }
}
