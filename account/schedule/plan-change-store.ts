import { type Day, type Instant, localDateOf } from '#core/base/days.ts'
import type { EntityId } from '#core/base/ids.ts'
import { type ChangeKind, changeKinds, PlanChange, StandingYes } from '#core/contract/records/goal-records.ts'
import type { DayRange, StandingAnswers } from '#core/contract/records/schedule-views.ts'
import { flag, json, plain, recordTable } from '../database/record-table.ts'
import type { SqlAccess, SqlRow, SqlValue } from '../database/sql-access.ts'
import { checkedRow } from './checked-row.ts'

/** The changes made to the rider's plans, and which kinds of them need no question. */
export interface PlanChangeStore {
  get(id: EntityId): Promise<PlanChange | undefined>
  /** By the day on which their ride lies now, those taken back included. */
  between(range: DayRange): Promise<readonly PlanChange[]>
  /** The changes made together, the first one first. */
  ofGroup(groupId: EntityId): Promise<readonly PlanChange[]>
  ofRows(scheduledIds: readonly EntityId[]): Promise<readonly PlanChange[]>
  /** Whether a change made these days off, which may be gone by now. */
  hasMadeBreak(id: EntityId): Promise<boolean>
  put(change: PlanChange): Promise<void>
  markSeen(ids: readonly EntityId[], at: Instant): Promise<void>
  standing(): Promise<StandingAnswers>
  putAnswer(answer: StandingYes): Promise<void>
}

type StoredAnswer = Omit<StandingYes, 'on'> & { readonly isOn: boolean }

const planChanges = recordTable<PlanChange>('plan_change', {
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

interface PlanChangeStoreOptions {
  readonly db: SqlAccess
  /** Leaves out the rows that can't be read. */
  readAll<T>(rows: readonly SqlRow[], read: (row: SqlRow) => T): T[]
}

export function createPlanChangeStore({ db, readAll }: PlanChangeStoreOptions): PlanChangeStore {
  const select = async (rest: string, params: readonly SqlValue[]) => {
    const rows = await db.query(`SELECT ${planChanges.columns} FROM plan_change ${rest}`, params)
    return readAll(rows, (row) => checkedRow(PlanChange, planChanges.fromRow(row)))
  }
  return {
    get: async (id) => (await select('WHERE id = ?', [id]))[0],
    async between({ from, to }) {
      const rows = await db.query(
        `SELECT * FROM (SELECT ${planChanges.columns}, COALESCE(
           (SELECT date FROM scheduled_workout WHERE id = plan_change.scheduled_id), date
         ) AS present_day FROM plan_change)
         WHERE present_day BETWEEN ? AND ? ORDER BY present_day, made_at, id`,
        [from, to],
      )
      return readAll(rows, (row) =>
        checkedRow(PlanChange, planChanges.fromRow({ ...row, date: row.present_day ?? null })),
      )
    },
    ofGroup: (groupId) => select('WHERE group_id = ? ORDER BY made_at, id', [groupId]),
    ofRows: (ids) =>
      select('WHERE scheduled_id IN (SELECT value FROM json_each(?)) ORDER BY made_at, id', [
        JSON.stringify(ids),
      ]),
    async hasMadeBreak(id) {
      const sql = 'SELECT 1 FROM plan_change WHERE INSTR(after, ?) > 0 LIMIT 1'
      return (await db.query(sql, [id])).length > 0
    },
    put: (change) => putPlanChange(db, change),
    markSeen: (ids, at) =>
      db.execute(
        `UPDATE plan_change SET seen_at = ?, updated_at = ?
         WHERE seen_at IS NULL AND id IN (SELECT value FROM json_each(?))`,
        [at, at, JSON.stringify(ids)],
      ),
    async standing() {
      const rows = await db.query(`SELECT ${answers.columns} FROM standing_yes ORDER BY set_at, id`)
      const known = readAll(rows, (row) => checkedRow(StandingYes, answerOf(answers.fromRow(row))))
      const used = await db.query(
        `SELECT kind, MAX(made_at) AS made_at FROM plan_change
         WHERE how IN ('standing', 'always_tap') GROUP BY kind`,
      )
      return { ...latestAnswers(known), lastUsed: lastUsedDays(used) }
    },
    putAnswer: (answer) => putStandingYes(db, answer),
  }
}

function latestAnswers(known: readonly StandingYes[]): Readonly<Record<ChangeKind, boolean>> {
  const isOn = (kind: ChangeKind) => known.findLast((answer) => answer.kind === kind)?.on ?? false
  return {
    moved: isOn('moved'),
    shorter: isOn('shorter'),
    swapped: isOn('swapped'),
    easier: isOn('easier'),
    harder: isOn('harder'),
    range: isOn('range'),
  }
}

function lastUsedDays(rows: readonly SqlRow[]): Partial<Record<ChangeKind, Day>> {
  const days: Partial<Record<ChangeKind, Day>> = {}
  for (const kind of changeKinds) {
    const row = rows.find((used) => used.kind === kind)
    if (row) days[kind] = localDateOf(String(row.made_at))
  }
  return days
}

function answerOf({ isOn, ...answer }: StoredAnswer): StandingYes {
  return { ...answer, on: isOn }
}
