import type { Instant } from '#core/base/days.ts'
import type { EntityId } from '#core/base/ids.ts'
import { present } from '#core/base/present.ts'
import {
  Activity,
  type Plan,
  type PlanItem,
  PlanPhase,
  type PlanRecipe,
  PlanVolume,
  type PlanWeek,
} from '#core/contract/records/plan-records.ts'
import { WorkoutCollection } from '#core/contract/records/workout-records.ts'
import { htmlToText } from '#core/workouts/html-to-text.ts'
import {
  expectBoolean,
  expectId,
  expectList,
  expectNumber,
  expectObject,
  expectOneOf,
  expectSchemaVersion,
  expectString,
  failAt,
  orNothing,
} from './file-fields.ts'

type Fields = Readonly<Record<string, unknown>>

/** A plan as its file gives it, with the ids of the categories that it stands in, from the top down. */
interface PlanFile {
  readonly plan: Omit<Plan, 'source' | 'contentHash' | 'categoryId' | 'createdAt' | 'updatedAt'>
  readonly categoryIds: readonly EntityId[]
}

const weekdays = [
  { day: 0, name: 'monday' },
  { day: 1, name: 'tuesday' },
  { day: 2, name: 'wednesday' },
  { day: 3, name: 'thursday' },
  { day: 4, name: 'friday' },
  { day: 5, name: 'saturday' },
  { day: 6, name: 'sunday' },
] as const

export const expectPhase = expectOneOf(PlanPhase, 'phase')
const expectVolume = expectOneOf(PlanVolume, 'volume')
const expectCollection = expectOneOf(WorkoutCollection, 'collection')
const expectActivity = expectOneOf(Activity)

export function parsePlanFile(value: unknown): PlanFile {
  const file = expectObject(value, 'plan')
  expectSchemaVersion(file.schemaVersion)
  const collection = orNothing(file.collection, 'collection', expectCollection)
  const category = expectObject(file.category, 'category')
  const path = expectList(category.path, 'category.path', (entry, at) => {
    return expectString(entry, at) || failAt(at, 'expected a non-empty string')
  })
  if (path.length === 0) failAt('category.path', 'expected at least one entry')
  const categoryIds = expectList(category.ids, 'category.ids', expectId('planCategory'))
  if (categoryIds.length !== path.length) {
    failAt('category.ids', `expected ${path.length} ids, got ${categoryIds.length}`)
  }
  const weeks = expectList(file.weeks, 'weeks', weekOf)
  if (weeks.length === 0) failAt('weeks', 'expected at least one week')
  return {
    categoryIds,
    plan: present({
      id: expectId('plan')(file.id, 'id'),
      name: htmlToText(expectString(file.name, 'name')),
      phase: expectPhase(file.phase, 'phase'),
      volume: orNothing(file.volume, 'volume', expectVolume),
      categoryPath: path.map(htmlToText),
      description: descriptionOf(file, ''),
      discipline: expectBoolean(file.isTriathlonPlan, 'isTriathlonPlan') ? 'triathlon' : 'cycling',
      isMasters: expectBoolean(file.isMastersPlan, 'isMastersPlan'),
      isPolarized: expectBoolean(file.isPolarizedPlan, 'isPolarizedPlan'),
      ...summaryOf(expectObject(file.summary, 'summary')),
      weekLoad: weeks.map((week) => week.cyclingLoad),
      collection: collection === 'legacy' ? collection : undefined,
      weeks,
    }),
  }
}

export function planFromFile(
  { plan }: PlanFile,
  stored: { readonly contentHash: string; readonly categoryId: EntityId | undefined; readonly at: Instant },
): Plan {
  const { contentHash, categoryId, at } = stored
  return present({ ...plan, source: 'seed' as const, contentHash, categoryId, createdAt: at, updatedAt: at })
}

function summaryOf(summary: Fields) {
  const number = (name: string) => expectNumber(summary[name], `summary.${name}`)
  const optional = (name: string) => orNothing(summary[name], `summary.${name}`, expectNumber)
  optional('workoutCount')
  return {
    weekCount: number('weekCount'),
    workoutCount: number('cyclingWorkoutCount'),
    runningCount: number('runningActivityCount'),
    swimmingCount: number('swimmingActivityCount'),
    cyclingSeconds: number('totalCyclingSeconds'),
    cyclingLoad: number('totalCyclingLoad'),
    hoursPerWeek: optional('hoursPerWeek'),
    loadPerWeek: optional('loadPerWeek'),
  }
}

function weekOf(value: unknown, path: string, index: number): PlanWeek {
  const week = expectObject(value, path)
  const number = expectNumber(week.number, `${path}.number`)
  if (number !== index + 1) failAt(`${path}.number`, `expected ${index + 1}, got ${number}`)
  const totals = expectObject(week.totals, `${path}.totals`)
  const total = (name: string) => expectNumber(totals[name], `${path}.totals.${name}`)
  const name = orNothing(week.name, `${path}.name`, expectString)
  return {
    id: expectId('planWeek')(week.id, `${path}.id`),
    number,
    name: name === undefined ? `Week ${number}` : htmlToText(name),
    isRecovery: expectBoolean(week.isRecoveryWeek, `${path}.isRecoveryWeek`),
    description: descriptionOf(week, `${path}.`),
    tips: htmlToText(orNothing(week.tips, `${path}.tips`, expectString) ?? ''),
    cyclingSeconds: total('cyclingSeconds'),
    cyclingLoad: total('cyclingLoad'),
    itemCount: total('itemCount'),
    items: daysOf(week.days, `${path}.days`),
  }
}

function daysOf(value: unknown, path: string): PlanItem[] {
  const days = expectList(value, path, expectObject)
  if (days.length !== weekdays.length) failAt(path, `expected ${weekdays.length} days, got ${days.length}`)
  return weekdays.flatMap(({ day, name }) => {
    const at = `${path}[${day}]`
    const found = days[day]!
    if (found.day !== name) failAt(`${at}.day`, `expected "${name}", got "${found.day}"`)
    return expectList(found.items, `${at}.items`, (item, itemPath, position) =>
      itemOf(expectObject(item, itemPath), itemPath, { day, position }),
    )
  })
}

function itemOf(item: Fields, path: string, place: Pick<PlanItem, 'day' | 'position'>): PlanItem {
  const kind = expectString(item.kind, `${path}.kind`)
  const workout = expectObject(item.workout, `${path}.workout`)
  const optional = (name: string) => orNothing(workout[name], `${path}.workout.${name}`, expectNumber)
  const activity = expectActivity(item.activity, `${path}.activity`)
  const workoutId = orNothing(workout.id, `${path}.workout.id`, expectId('workout'))
  return present({
    id: expectId('planItem')(item.id, `${path}.id`),
    ...place,
    kind: kind === 'workout' || kind === 'opener' ? kind : 'unknown',
    openType: expectString(item.openType, `${path}.openType`),
    activity,
    name: htmlToText(expectString(workout.name, `${path}.workout.name`)),
    description: descriptionOf(workout, `${path}.workout.`),
    isOutside: expectBoolean(workout.isOutside, `${path}.workout.isOutside`),
    durationSeconds: optional('durationSeconds'),
    load: optional('load'),
    effort: optional('effort'),
    distanceMeters: optional('distanceMeters'),
    progressionLevel: optional('progressionLevel'),
    workoutId: activity === 'cycling' ? workoutId : undefined,
    zoneId: orNothing(workout.zoneId, `${path}.workout.zoneId`, expectId('trainingZone')),
    profileId: orNothing(workout.profileId, `${path}.workout.profileId`, expectId('workoutProfile')),
    recipe: orNothing(item.recipe, `${path}.recipe`, recipeOf),
  })
}

function recipeOf(value: unknown, path: string): PlanRecipe {
  const recipe = expectObject(value, path)
  const zone = (name: string) => orNothing(recipe[name], `${path}.${name}`, expectId('trainingZone'))
  const number = (name: string) => orNothing(recipe[name], `${path}.${name}`, expectNumber)
  const profilesPath = `${path}.workoutProfileIds`
  return present({
    trainingZoneId: zone('trainingZoneId'),
    secondaryTrainingZoneId: zone('secondaryTrainingZoneId'),
    minDurationMinutes: number('minDurationMinutes'),
    maxDurationMinutes: number('maxDurationMinutes'),
    durationPriority: number('durationPriority'),
    weeklyLevelIncrease: number('weeklyLevelIncrease'),
    workoutProfileIds:
      orNothing(recipe.workoutProfileIds, profilesPath, (ids) =>
        expectList(ids, profilesPath, expectId('workoutProfile')),
      ) ?? [],
  })
}

/** The plain text when there is one, else what the HTML says. */
function descriptionOf(fields: Fields, path: string): string {
  const plainText = orNothing(fields.descriptionText, `${path}descriptionText`, expectString)
  const html = orNothing(fields.descriptionHtml, `${path}descriptionHtml`, expectString)
  return htmlToText(plainText ?? html ?? '')
}
