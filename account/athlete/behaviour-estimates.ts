import type { BehaviourEstimate } from '#core/contract/records/estimate-records.ts'
import { json, plain, recordTable } from '../database/record-table.ts'
import type { SqlAccess } from '../database/sql-access.ts'

export interface BehaviourEstimateReader {
  /** The newest estimate; a judge's name without a version stands for all of them. */
  latest(question: string, judge: string): Promise<BehaviourEstimate | undefined>
}

const estimates = recordTable<BehaviourEstimate>('behaviour_estimate', {
  id: plain,
  question: plain,
  asOf: plain,
  evidenceHash: plain,
  readingKey: plain,
  segmenter: plain,
  summariser: plain,
  judge: plain,
  policy: plain,
  writer: plain,
  model: plain,
  profile: json,
  usage: json,
  createdAt: plain,
  updatedAt: plain,
})

export const putBehaviourEstimate = estimates.replace

export function createBehaviourEstimateReader(db: SqlAccess): BehaviourEstimateReader {
  return {
    async latest(question, judge) {
      const [estimate] = await estimates.select(
        db,
        'WHERE question = ? AND judge LIKE ? ORDER BY created_at DESC, id DESC LIMIT 1',
        [question, judge.includes('@') ? judge : `${judge}@%`],
      )
      return estimate
    },
  }
}
