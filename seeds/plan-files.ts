/*
 * Turns each plan template into a JSON file, and the category table into one catalogue file that
 * refers to the plans by id. A plan's weeks come from planWeeks as designed rides; each ride is
 * matched to a seed workout by key, measured from its steps, and written out as a calendar item.
 * Totals are added up from items to weeks and from weeks to the plan, and the descriptions are
 * worded from the same figures. Ids are derived from keys built of the plan, week number and day,
 * so moving a ride or renaming a key gives it another id.
 */
import type { EntityId } from '#core/base/ids.ts'
import { roundTo, sumOfValues } from '#core/base/statistics.ts'
import { workoutMetrics } from '#core/training/workouts/workout-metrics.ts'
import { countWord } from '#core/words/numbers.ts'
import { volumeLabels } from '#core/words/plans.ts'
import { catalogZoneOf } from '#core/workouts/catalog-zones.ts'
import { familyById } from '#core/workouts/family-catalog.ts'
import {
  type PlanCategoryEntry,
  planCategoryByKey,
  planCategoryTable,
} from '#core/workouts/plan-categories.ts'
import { type PlanTemplateVariant, planTemplateVariants } from '#core/workouts/plan-templates.ts'
import { familyWorkoutKey, riddenFamily } from './family-workouts.ts'
import { type DesignedRide, planWeeks, type WeekDesign } from './plan-weeks.ts'
import { seedId } from './seed-ids.ts'
import type { SeedWorkout } from './seed-workout.ts'

/**
 * The name is relative to the folder that the file is written into.
 */
export type SeedFile = { readonly name: string; readonly text: string }

/**
 * A ride's day is an index into this list, with 0 for Monday, so the order must not change.
 */
const weekdays = ['monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday', 'sunday']

/**
 * The workouts must be the full list that the library ships, because a ride that finds no match in
 * it stops the build.
 */
export function planFiles(workouts: readonly SeedWorkout[]): Promise<SeedFile[]> {
  const byKey = new Map(workouts.map((workout) => [workout.key, workout]))
  return Promise.all(planTemplateVariants.map((variant) => planFile(variant, byKey)))
}

/** The tree of categories, with the plans of each. */
export async function planCatalogFile(): Promise<SeedFile> {
  // Calls itself for the categories below, so the tree can be of any depth. It ends at a category
  // that no other names as its parent, which gets an empty list.
  const categoryOf = async ({ key, name, summary }: PlanCategoryEntry): Promise<object> => ({
    id: await seedId('planCategory', key),
    name,
    descriptionText: summary,
    planIds: await Promise.all(
      planTemplateVariants.filter((variant) => variant.categoryKey === key).map(planId),
    ),
    subcategories: await Promise.all(
      planCategoryTable.filter((category) => category.parentKey === key).map(categoryOf),
    ),
  })
  // Only categories without a parent start a phase here; the others are reached through them. The
  // callbacks are async, so this holds promises until the text is put together.
  const phases = planCategoryTable
    .filter((category) => category.parentKey === undefined)
    .map(async (category) => ({ phase: category.phase, categories: [await categoryOf(category)] }))
  return { name: 'plan-catalog.json', text: json({ schemaVersion: 3, phases: await Promise.all(phases) }) }
}

/**
 * Works from the inside out: the weeks come first, since the totals, the averages and the
 * description are all taken from them.
 */
async function planFile(
  variant: PlanTemplateVariant,
  workouts: ReadonlyMap<string, SeedWorkout>,
): Promise<SeedFile> {
  const id = await planId(variant)
  // A template must point to a category that has a parent, as the path below always names two
  // levels.
  const category = planCategoryByKey(variant.categoryKey)!
  const parent = planCategoryByKey(category.parentKey!)!
  // Weeks count from 1, and the number becomes part of the week's key.
  const weeks = await Promise.all(
    planWeeks(variant).map((week, index) => weekOf(week, index + 1, variant.key, workouts)),
  )
  const totalCyclingSeconds = sumOfValues(weeks.map((week) => week.totals.cyclingSeconds))
  const totalCyclingLoad = sumOfValues(weeks.map((week) => week.totals.cyclingLoad))
  const cyclingWorkoutCount = sumOfValues(weeks.map((week) => week.totals.itemCount))
  // The average runs over all weeks, the light ones too: 64,800 seconds in 4 weeks are 18 hours,
  // or 4.5 a week.
  const hoursPerWeek = roundTo(totalCyclingSeconds / 3600 / weeks.length, 1)
  const plan = {
    schemaVersion: 3,
    id,
    name: planName(variant, category.name),
    phase: variant.phase,
    volume: variant.volume,
    category: {
      path: [parent.name, category.name],
      ids: [await seedId('planCategory', parent.key), await seedId('planCategory', category.key)],
    },
    descriptionText: `${category.summary}\n\n${ridesWords(weeks, hoursPerWeek)}`,
    isTriathlonPlan: false,
    isMastersPlan: variant.masters,
    isPolarizedPlan: false,
    summary: {
      weekCount: weeks.length,
      cyclingWorkoutCount,
      runningActivityCount: 0,
      swimmingActivityCount: 0,
      totalCyclingSeconds,
      totalCyclingLoad,
      hoursPerWeek,
      loadPerWeek: Math.round(totalCyclingLoad / weeks.length),
      workoutCount: cyclingWorkoutCount,
    },
    weeks,
  }
  // The id at the end keeps file names apart even if two keys gave the same slug.
  const slug = variant.key.replaceAll(':', '-')
  return { name: `${slug}-${id}.json`, text: json(plan) }
}

/**
 * Names for where the category's own would say the phase twice: a plan on the calendar is introduced as
 * "Base plan: Aerobic foundation".
 */
const planTitles: Partial<Record<string, string>> = {
  'base/base': 'Aerobic foundation',
  'base/masters': 'Masters foundation',
  'build/general': 'All-round power',
  'build/masters': 'Masters all-round power',
}

/** The volume stands at the end, in the form that titles leave out. */
function planName({ categoryKey, volume }: PlanTemplateVariant, categoryName: string): string {
  const title = planTitles[categoryKey] ?? categoryName
  // The volume is added only where a category has several plans to tell apart.
  const siblings = planTemplateVariants.filter((variant) => variant.categoryKey === categoryKey)
  return siblings.length === 1 ? title : `${title} - ${volumeLabels[volume]}`
}

/**
 * Taken from what weekOf returns, so the two can't drift apart.
 */
type WeekFile = Awaited<ReturnType<typeof weekOf>>

/**
 * Each day may hold one ride at most: the item's key ends in the day, so two rides on one day
 * would share a key.
 */
async function weekOf(
  week: WeekDesign,
  number: number,
  planKey: string,
  workouts: ReadonlyMap<string, SeedWorkout>,
) {
  const weekKey = `${planKey}:${number}`
  const items = await Promise.all(
    week.rides.map(async ({ day, ride }) => ({
      day,
      item: await itemOf(ride, workoutOf(ride, workouts), `${weekKey}:${day}`),
    })),
  )
  const rides = items.map(({ item }) => item.workout)
  // Only the recovery kind is marked as a recovery week; taper and event weeks are not. The load
  // adds up rounded values, so it equals the sum of the items as shown. All seven days are
  // written, empty ones with no items.
  return {
    id: await seedId('planWeek', weekKey),
    number,
    name: null,
    isRecoveryWeek: week.kind === 'recovery',
    descriptionText: weekWords[week.kind](week),
    tips: tipOf(week, rides),
    totals: {
      cyclingSeconds: sumOfValues(rides.map((ride) => ride.durationSeconds)),
      cyclingLoad: sumOfValues(rides.map((ride) => ride.load)),
      itemCount: items.length,
    },
    days: weekdays.map((name, day) => ({
      day: name,
      items: items.filter((entry) => entry.day === day).map(({ item }) => item),
    })),
  }
}

async function itemOf(ride: DesignedRide, workout: SeedWorkout, itemKey: string) {
  // The figures are computed from the steps and not copied from the design, since the workout
  // found may be longer, shorter or a rung lower than the one asked for.
  const { dominantZone, durationSeconds, load, effort } = workoutMetrics(workout.steps)
  return {
    id: await seedId('planItem', itemKey),
    kind: 'isOpener' in ride ? 'opener' : 'workout',
    openType: 'none',
    activity: 'cycling',
    workout: {
      id: workout.id,
      name: workout.name,
      durationSeconds,
      load: Math.round(load),
      effort: Math.round(effort * 100),
      zoneId: catalogZoneOf({ dominantZone, steps: workout.steps }).id,
      profileId: profileOf(workout, durationSeconds / 60),
      isOutside: false,
      descriptionText: workout.description,
    },
  }
}

/**
 * Gives null for a workout without a family. Otherwise the profile is that of the part of a merged
 * family that is ridden at this rung and length, so the minutes must be the workout's real ones.
 */
function profileOf({ family }: SeedWorkout, minutes: number): EntityId | null {
  const familyRidden = family && familyById(family.id)
  return familyRidden ? riddenFamily(familyRidden, family.rung, minutes).profileId : null
}

/** The session at its length, a quarter of an hour longer or shorter, or else the next rung down. */
function workoutOf(ride: DesignedRide, workouts: ReadonlyMap<string, SeedWorkout>): SeedWorkout {
  // Special workouts are looked up by their own key and have no substitute; sessions bring a list
  // of keys, best first.
  const keys = 'special' in ride ? [ride.special] : sessionKeys(ride)
  const workout = keys.map((key) => workouts.get(key)).find((found) => found !== undefined)
  // Names the key that was wanted first, not the substitutes that were tried after it.
  if (!workout) throw new Error(`The library has no ${keys[0]}`)
  return workout
}

/**
 * All three lengths of a rung come before a lower rung. For tempo at rung 2 and 75 minutes:
 * tempo:2:75, tempo:2:90, tempo:2:60, then tempo:1:75, tempo:1:90, tempo:1:60.
 */
function sessionKeys({
  session: [familyKey, rung],
  minutes,
}: Extract<DesignedRide, { minutes: number }>): string[] {
  return Array.from({ length: rung }, (_, down) => rung - down).flatMap((lower) =>
    [minutes, minutes + 15, minutes - 15].map((length) => familyWorkoutKey(familyKey, lower, length)),
  )
}

/**
 * Keyed by kind, so that a new kind of week doesn't compile until it has words.
 */
const weekWords: Readonly<Record<WeekDesign['kind'], (week: WeekDesign) => string>> = {
  loading: ({ step, steps, isHeld }) => {
    if (steps === 1) return 'One week to find your rhythm.'
    return isHeld
      ? `Week ${step} of ${steps} at the same level, to keep what you have.`
      : `Week ${step} of ${steps} that build on each other.`
  },
  recovery: () => 'A recovery week: shorter, easier rides, so that the work of the last weeks can settle.',
  taper: () => 'The taper begins: less riding, and the sharp work stays.',
  // The count comes from the rides because it varies: two at low volume, three at the others.
  event: ({ rides }) =>
    `The week of your event: ${countWord(rides.length)} short rides to keep the legs awake, and rest on the other days.`,
}

function tipOf(
  { kind, steps }: WeekDesign,
  rides: readonly { readonly name: string; readonly effort: number }[],
) {
  if (kind === 'recovery') return 'Resist adding to this week. You get fitter while you rest.'
  if (kind === 'taper') return 'Feeling restless is a good sign. Leave the extra rides for after the event.'
  if (kind === 'event') return 'Nothing you ride this week makes you fitter. Sleep does more.'
  if (steps === 1) return 'Ride these in order, with a day off between them. None should leave you tired.'
  // Sorts a copy, so the caller's order stays. Of two equally hard rides the earlier one is named.
  const hardest = rides.toSorted((a, b) => b.effort - a.effort)[0]!
  return `${hardest.name} is the ride to be fresh for. If the week gets short, keep that one and the long ride.`
}

function ridesWords(weeks: readonly WeekFile[], hoursPerWeek: number): string {
  const rides = weeks.flatMap((week) => week.days.flatMap((day) => day.items))
  const longest = Math.max(...rides.map((item) => item.workout.durationSeconds)) / 60
  // The fullest week speaks for the plan, because an event week has fewer rides.
  const most = Math.max(...weeks.map((week) => week.totals.itemCount))
  // For a plan of one week the average is also the total, hence the other wording.
  const span = weeks.length === 1 ? `${hoursPerWeek} hours in all` : `about ${hoursPerWeek} hours a week`
  return `${most} rides a week, ${span}. The longest ride takes ${longest} minutes.`
}

/**
 * Used for the catalogue and for the plan file alike, so that the ids in the tree match the plans.
 */
function planId(variant: PlanTemplateVariant): Promise<EntityId> {
  return seedId('plan', variant.key)
}

function json(value: object): string {
  return `${JSON.stringify(value, null, 1)}\n`
}
