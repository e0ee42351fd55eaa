import type { HeartTestOutcome } from '#core/contract/records/ride-records.ts'
import { beatTooFast } from './beat-too-fast.ts'

export interface MaxHeartRateProposal {
  readonly fromBpm: number
  readonly toBpm: number
  readonly why: 'stage3Easy' | 'stage3AllOut'
}

const changeBpm = 5

/** The last stage should feel hard. When it does not, the maximum it was set by is off. */
export function maxHrProposalFromTest({
  howHard,
  stages,
  riderMaxHeartRateBpm: fromBpm,
}: HeartTestOutcome): MaxHeartRateProposal | undefined {
  const last = stages.at(-1)
  if (howHard === undefined || last?.bpm === undefined) return undefined
  if (howHard <= 2 && last.reached) return { fromBpm, toBpm: fromBpm + changeBpm, why: 'stage3Easy' }
  // a heart beyond the stage's target has every reason to feel all-out
  if (howHard < 5 || beatTooFast(last)) return undefined
  return { fromBpm, toBpm: fromBpm - changeBpm, why: 'stage3AllOut' }
}
