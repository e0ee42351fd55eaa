import type { EntityId } from '#core/base/ids.ts'
import type { PlanChange, StandingYes } from '#core/contract/goal-records.ts'
import { flag, json, plain, recordTable } from '../database/record-table.ts'
import type { SqlAccess } from '../database/sql-access.ts'

type StoredAnswer = Omit<StandingYes, 'on'> & { readonly isOn: boolean }

export const planChanges = recordTable<PlanChange>('plan_change', {
  id: plain,
  kind: plain,
  how: plain,
  groupId: plain,
  rule: plain,
  reason: json,
  scheduledId: plain,
  date: plain,
  before: json,
  after: json,
  ftpBefore: plain,
  ftpAfter: plain,
  answeredAt: plain,
  madeAt: plain,
  seenAt: plain,
  undoneAt: plain,
  undoHow: plain,
  createdAt: plain,
  updatedAt: plain,
})

const answers = recordTable<StoredAnswer>('standing_yes', {
  id: plain,
  kind: plain,
  isOn: flag,
  setAt: plain,
  setFrom: plain,
  createdAt: plain,
  updatedAt: plain,
})

export const readPlanChange = planChanges.get
export const putPlanChange = planChanges.put

export async function readStandingYes(db: SqlAccess, id: EntityId): Promise<StandingYes | undefined> {
  const answer = await answers.get(db, id)
  return answer && answerOf(answer)
}

export function putStandingYes(db: SqlAccess, { on, ...answer }: StandingYes): Promise<void> {
  return answers.put(db, { ...answer, isOn: on })
}

/** Every standing answer, the latest last. */
export async function standingAnswers(db: SqlAccess): Promise<StandingYes[]> {
  return (await answers.select(db, 'ORDER BY set_at, id')).map(answerOf)
}

function answerOf({ isOn, ...answer }: StoredAnswer): StandingYes {
  return { ...answer, on: isOn }
}
