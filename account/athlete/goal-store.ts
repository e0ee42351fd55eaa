import type { EntityId } from '#core/base/ids.ts'
import { day } from '#core/contract/records/fields.ts'
import { type Goal, GoalResult } from '#core/contract/records/goal-records.ts'
import { readJson } from '../database/columns.ts'
import { json, known, plain, recordTable } from '../database/record-table.ts'
import type { SqlAccess } from '../database/sql-access.ts'

export interface GoalStore {
  /** By date, goals without one last. */
  list(): Promise<readonly Goal[]>
  get(id: EntityId): Promise<Goal | undefined>
  put(goal: Goal): Promise<void>
}

const goals = recordTable<Goal>('goal', {
  id: plain,
  kind: plain,
  name: plain,
  eventKind: plain,
  eventHours: plain,
  metric: plain,
  targetDurations: json,
  targetValue: plain,
  date: known(day),
  priority: plain,
  endCondition: plain,
  endWeeks: plain,
  backstopDate: known(day),
  scheduleId: plain,
  // a damaged result is no result
  result: { ...json, read: (column) => readJson(GoalResult, column) },
  endedAt: plain,
  endedBy: plain,
  createdAt: plain,
  updatedAt: plain,
})

export const goalColumns = goals.columns
export const goalFromRow = goals.fromRow
export const readGoal = goals.get
export const putGoal = goals.put

export function createGoalStore(db: SqlAccess): GoalStore {
  return {
    list: () => goals.select(db, 'ORDER BY date IS NULL, date, created_at, id'),
    get: (id) => readGoal(db, id),
    put: (goal) => putGoal(db, goal),
  }
}
