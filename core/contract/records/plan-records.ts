import * as z from 'zod/mini'
import {
  entityId,
  flag,
  type Infer,
  instant,
  list,
  number,
  oneOf,
  optional,
  record,
  text,
  weekday,
  whole,
  zone,
} from './fields.ts'
import { WorkoutCollection, WorkoutTest } from './workout-records.ts'

export const PlanPhase = oneOf(['base', 'build', 'specialty'])
export type PlanPhase = Infer<typeof PlanPhase>

export const PlanVolume = oneOf(['low', 'mid', 'high'])
export type PlanVolume = Infer<typeof PlanVolume>

export const Activity = oneOf(['cycling', 'running', 'swimming'])
export type Activity = Infer<typeof Activity>

const name = text(1000)
const description = text(20_000)

export const PlanCategory = record({
  id: entityId,
  parentId: optional(entityId),
  phase: PlanPhase,
  name,
  description,
  sortOrder: whole(),
  createdAt: instant,
  updatedAt: instant,
})
export type PlanCategory = Infer<typeof PlanCategory>

/** A plan without its weeks. */
export const PlanSummary = record({
  id: entityId,
  name,
  volume: optional(PlanVolume),
  phase: PlanPhase,
  categoryId: optional(entityId),
  /** The names from the top category down. */
  categoryPath: list(name, 20),
  description,
  discipline: oneOf(['cycling', 'triathlon']),
  isPolarized: flag,
  isMasters: flag,
  weekCount: whole(0),
  workoutCount: whole(0),
  runningCount: whole(0),
  swimmingCount: whole(0),
  hoursPerWeek: optional(number()),
  loadPerWeek: optional(number()),
  cyclingSeconds: number(0),
  cyclingLoad: number(),
  weekLoad: list(number(), 200),
  collection: optional(WorkoutCollection),
})
export type PlanSummary = Infer<typeof PlanSummary>

/** How the workout of a plan's item is chosen. */
export const PlanRecipe = record({
  trainingZoneId: optional(entityId),
  secondaryTrainingZoneId: optional(entityId),
  minDurationMinutes: optional(number()),
  maxDurationMinutes: optional(number()),
  durationPriority: optional(number()),
  weeklyLevelIncrease: optional(number()),
  workoutProfileIds: list(entityId, 50),
})
export type PlanRecipe = Infer<typeof PlanRecipe>

export const PlanItem = record({
  id: entityId,
  day: weekday,
  position: whole(0),
  kind: oneOf(['workout', 'opener', 'unknown']),
  openType: text(200),
  activity: Activity,
  name,
  description,
  isOutside: flag,
  durationSeconds: optional(number(0)),
  load: optional(number()),
  effort: optional(number()),
  distanceMeters: optional(number()),
  progressionLevel: optional(number()),
  workoutId: optional(entityId),
  zoneId: optional(entityId),
  profileId: optional(entityId),
  workout: optional(
    record({ id: entityId, dominantZone: zone, heart: optional(flag), test: optional(WorkoutTest) }),
  ),
  recipe: optional(PlanRecipe),
})
export type PlanItem = Infer<typeof PlanItem>

export const PlanWeek = record({
  id: entityId,
  number: whole(0),
  name,
  isRecovery: flag,
  description,
  tips: description,
  cyclingSeconds: number(0),
  cyclingLoad: number(),
  itemCount: whole(0),
  items: list(PlanItem, 200),
})
export type PlanWeek = Infer<typeof PlanWeek>

export const Plan = z.extend(PlanSummary, {
  source: z.literal('seed'),
  contentHash: text(200),
  weeks: list(PlanWeek, 200),
  createdAt: instant,
  updatedAt: instant,
})
export type Plan = Infer<typeof Plan>
