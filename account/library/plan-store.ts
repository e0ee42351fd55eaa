import { compareText } from '#core/base/compare-text.ts'
import type { EntityId } from '#core/base/ids.ts'
import type { PlanLibrary } from '#core/contract/records/library-views.ts'
import type { Plan, PlanCategory, PlanItem, PlanSummary } from '#core/contract/records/plan-records.ts'
import { type OnUnreadable, readableRows, warnUnreadable } from '../database/readable-rows.ts'
import type { SqlAccess } from '../database/sql-access.ts'
import { planCategories, planItemFromRow, planItems, planSummaries, plans, planWeeks } from './plan-rows.ts'

/** The training plans that come with the library. */
export interface PlanStore {
  list(): Promise<PlanLibrary>
  /** With its weeks and items, each item with its workout as far as the library has it. */
  get(id: EntityId): Promise<Plan | undefined>
  /** The content hash of every plan of a source, by its id. */
  hashes(source: Plan['source']): Promise<Map<EntityId, string>>
  categoryIds(): Promise<Set<EntityId>>
  upsertCategories(categories: readonly PlanCategory[]): Promise<void>
  /** Children and plans of a removed category stay, without it. */
  removeCategories(ids: readonly EntityId[]): Promise<void>
  /** Stores the plan whole, in place of what it was. */
  replace(plan: Plan): Promise<void>
  remove(id: EntityId): Promise<void>
}

interface PlanStoreOptions {
  readonly db: SqlAccess
  readonly onUnreadable?: OnUnreadable
}

export function createPlanStore({ db, onUnreadable = warnUnreadable('plan') }: PlanStoreOptions): PlanStore {
  const readRows = readableRows(onUnreadable)

  return {
    async list() {
      const categoryRows = await db.query(`SELECT ${planCategories.columns} FROM plan_category`)
      const planRows = await db.query(
        `SELECT ${planSummaries.columns} FROM plan WHERE collection = 'library'`,
      )
      const legacyRows = await db.query(
        "SELECT DISTINCT category_id FROM plan WHERE collection = 'legacy' AND category_id IS NOT NULL",
      )
      const listed = readRows(planRows, planSummaries.fromRow)
      const categories = withoutLegacy(
        readRows(categoryRows, planCategories.fromRow),
        listed.flatMap(({ categoryId }) => categoryId ?? []),
        legacyRows.map((row) => String(row.category_id)),
      )
      return {
        categories: categories.sort(
          (a, b) => byPhase(a, b) || a.sortOrder - b.sortOrder || compareLetters(a.name, b.name),
        ),
        plans: listed.sort(
          (a, b) => byPhase(a, b) || compareLetters(a.name, b.name) || compareLetters(a.id, b.id),
        ),
      }
    },

    async get(id) {
      const rows = await db.query(`SELECT ${plans.columns} FROM plan WHERE id = ?`, [id])
      const [plan] = readRows(rows, plans.fromRow)
      if (!plan) return undefined
      const itemRows = await db.query(
        `SELECT plan_item.*, workout.dominant_zone AS workout_zone, workout.steps AS workout_steps,
           workout.test AS workout_test
         FROM plan_item LEFT JOIN workout ON workout.id = plan_item.workout_id
         WHERE plan_item.plan_id = ? ORDER BY day, position`,
        [id],
      )
      const itemsOf = new Map<string, PlanItem[]>()
      for (const row of itemRows) {
        const weekId = String(row.week_id)
        itemsOf.set(weekId, [...(itemsOf.get(weekId) ?? []), ...readRows([row], planItemFromRow)])
      }
      const weeks = await planWeeks.select(db, 'WHERE plan_id = ? ORDER BY number', [id])
      return {
        ...plan,
        weeks: weeks.map((week) => ({ ...week, items: itemsOf.get(week.id) ?? [] })),
      }
    },

    async hashes(source) {
      const rows = await db.query('SELECT id, content_hash FROM plan WHERE source = ?', [source])
      return new Map(rows.map((row) => [String(row.id), String(row.content_hash)]))
    },

    async categoryIds() {
      const rows = await db.query('SELECT id FROM plan_category')
      return new Set(rows.map((row) => String(row.id)))
    },

    upsertCategories: (categories) =>
      db.transaction(async (handle) => {
        for (const category of categories) await planCategories.put(handle, category)
      }),

    removeCategories: (ids) =>
      db.transaction(async (handle) => {
        for (const id of ids) {
          await handle.execute('UPDATE plan_category SET parent_id = NULL WHERE parent_id = ?', [id])
          await handle.execute('UPDATE plan SET category_id = NULL WHERE category_id = ?', [id])
          await handle.execute('DELETE FROM plan_category WHERE id = ?', [id])
        }
      }),

    replace: (plan) =>
      db.transaction(async (handle) => {
        const { id, updatedAt, weeks } = plan
        const ofPlan = { plan_id: id, created_at: updatedAt, updated_at: updatedAt }
        await plans.put(handle, plan)
        await deleteWeeks(handle, id)
        for (const week of weeks) {
          await planWeeks.put(handle, week, ofPlan)
          for (const item of week.items) await planItems.put(handle, item, { ...ofPlan, week_id: week.id })
        }
      }),

    remove: (id) =>
      db.transaction(async (handle) => {
        await deleteWeeks(handle, id)
        await handle.execute('DELETE FROM plan WHERE id = ?', [id])
      }),
  }
}

async function deleteWeeks(db: SqlAccess, planId: EntityId): Promise<void> {
  await db.execute('DELETE FROM plan_item WHERE plan_id = ?', [planId])
  await db.execute('DELETE FROM plan_week WHERE plan_id = ?', [planId])
}

/** Leaves out the categories that lead to old plans and to no other. */
function withoutLegacy(
  categories: readonly PlanCategory[],
  listedIds: readonly EntityId[],
  legacyIds: readonly EntityId[],
): PlanCategory[] {
  const parentOf = new Map(categories.map(({ id, parentId }) => [id, parentId]))
  const withParents = (ids: readonly EntityId[]) => {
    const found = new Set<EntityId>()
    for (const start of ids) {
      for (let id: EntityId | undefined = start; id && !found.has(id); id = parentOf.get(id)) found.add(id)
    }
    return found
  }
  const used = withParents(listedIds)
  const legacy = withParents(legacyIds)
  return categories.filter(({ id }) => used.has(id) || !legacy.has(id))
}

const phaseOrder = { base: 0, build: 1, specialty: 2 } as const
const letters = new Intl.Collator('en', { sensitivity: 'base' })

function byPhase(a: Pick<PlanSummary, 'phase'>, b: Pick<PlanSummary, 'phase'>): number {
  return phaseOrder[a.phase] - phaseOrder[b.phase]
}

function compareLetters(a: string, b: string): number {
  return letters.compare(a, b) || compareText(a, b)
}
