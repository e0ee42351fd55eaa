import { present } from '#core/base/present.ts'
import { recordOf } from '#core/base/unknown-values.ts'
import { type Kind, readAs } from '#core/contract/records/fields.ts'
import {
  Activity,
  Plan,
  type PlanCategory,
  PlanItem,
  PlanPhase,
  type PlanRecipe,
  PlanSummary,
  PlanVolume,
  type PlanWeek,
} from '#core/contract/records/plan-records.ts'
import { WorkoutTest } from '#core/contract/records/workout-records.ts'
import { powerZones } from '#core/training/zones.ts'
import { readColumn } from '../database/columns.ts'
import { type ColumnKind, flag, json, plain, recordTable, required } from '../database/record-table.ts'
import type { SqlRow } from '../database/sql-access.ts'
import { parseNumberList, parseStringList } from './workout-rows.ts'

export const planCategories = recordTable<PlanCategory>('plan_category', {
  id: plain,
  parentId: plain,
  phase: oneOf('phase', PlanPhase),
  name: plain,
  description: plain,
  sortOrder: plain,
  createdAt: plain,
  updatedAt: plain,
})

const summaryFields = {
  id: plain,
  categoryId: plain,
  categoryPath: { ...json, read: (column) => parseStringList(column, 'category_path') },
  phase: oneOf('phase', PlanPhase),
  name: plain,
  volume: oneOf('volume', PlanVolume),
  description: plain,
  discipline: oneOf('discipline', PlanSummary.shape.discipline),
  isPolarized: flag,
  isMasters: flag,
  weekCount: plain,
  hoursPerWeek: plain,
  loadPerWeek: plain,
  workoutCount: plain,
  runningCount: plain,
  swimmingCount: plain,
  cyclingSeconds: plain,
  cyclingLoad: plain,
  weekLoad: { ...json, read: (column) => parseNumberList(column, 'week_load') },
  collection: { ...plain, absent: 'library', read: (column) => (column === 'legacy' ? column : undefined) },
} satisfies Readonly<Record<keyof PlanSummary, ColumnKind>>

export const planSummaries = recordTable<PlanSummary>('plan', summaryFields)

export const plans = recordTable<Omit<Plan, 'weeks'>>('plan', {
  ...summaryFields,
  source: oneOf('plan source', Plan.shape.source),
  contentHash: plain,
  createdAt: plain,
  updatedAt: plain,
})

export const planWeeks = recordTable<Omit<PlanWeek, 'items'>>(
  'plan_week',
  {
    id: plain,
    number: plain,
    name: plain,
    isRecovery: flag,
    description: plain,
    tips: plain,
    cyclingSeconds: plain,
    cyclingLoad: plain,
    itemCount: plain,
  },
  ['plan_id', 'created_at', 'updated_at'],
)

export const planItems = recordTable<Omit<PlanItem, 'workout'>>(
  'plan_item',
  {
    id: plain,
    day: required(PlanItem.shape.day, () => 'day is not 0 to 6'),
    position: plain,
    kind: oneOf('kind', PlanItem.shape.kind),
    openType: plain,
    activity: oneOf('activity', Activity),
    name: plain,
    description: plain,
    durationSeconds: plain,
    load: plain,
    effort: plain,
    distanceMeters: plain,
    isOutside: flag,
    workoutId: plain,
    zoneId: plain,
    profileId: plain,
    progressionLevel: plain,
    recipe: { ...json, read: (column) => recipeOf(JSON.parse(String(column))) },
  },
  ['plan_id', 'week_id', 'created_at', 'updated_at'],
)

/** An item's row joined with its workout, which the library may not have. */
export function planItemFromRow(row: SqlRow): PlanItem {
  const item = planItems.fromRow(row)
  const zone = powerZones.find((known) => known.zone === row.workout_zone)?.zone
  if (!item.workoutId || !zone) return item
  const heart = readColumn(row.workout_steps, hasHeartStep) || undefined
  const test = readAs(WorkoutTest, row.workout_test)
  return { ...item, workout: present({ id: item.workoutId, dominantZone: zone, heart, test }) }
}

function oneOf(what: string, words: Kind): ColumnKind {
  return required(words, (column) => `${what} "${column}" is not recognised`)
}

function hasHeartStep(steps: unknown): boolean {
  return Array.isArray(steps) && steps.some((step) => recordOf(step)?.kind === 'heart')
}

const recipeTexts = ['trainingZoneId', 'secondaryTrainingZoneId'] as const
const recipeNumbers = [
  'minDurationMinutes',
  'maxDurationMinutes',
  'durationPriority',
  'weeklyLevelIncrease',
] as const

function recipeOf(value: unknown): PlanRecipe {
  const recipe = recordOf(value)
  if (!recipe) throw new Error('recipe is not an object')
  for (const name of recipeTexts) {
    if (recipe[name] !== undefined && typeof recipe[name] !== 'string') {
      throw new Error(`recipe.${name} is not a string`)
    }
  }
  for (const name of recipeNumbers) {
    if (recipe[name] !== undefined && !Number.isFinite(recipe[name])) {
      throw new Error(`recipe.${name} is not a number`)
    }
  }
  const profiles = recipe.workoutProfileIds
  if (!Array.isArray(profiles) || profiles.some((id) => typeof id !== 'string')) {
    throw new Error('recipe.workoutProfileIds is not a list of strings')
  }
  return { ...recipe, workoutProfileIds: profiles }
}
