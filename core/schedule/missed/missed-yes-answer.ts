import type { MissedProposal } from './missed-proposal.ts'

/** What a plain yes to the question about a missed ride means. */
export function missedYesAnswer({
  plan,
  facts,
}: Pick<MissedProposal, 'plan' | 'facts'>): 'step_back' | 'ride' {
  return facts.stepBackByDefault && plan.some(({ kind }) => kind === 'shift') ? 'step_back' : 'ride'
}
