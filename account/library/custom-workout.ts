import type { Instant } from '#core/base/days.ts'
import { type EntityId, newId } from '#core/base/ids.ts'
import { present } from '#core/base/present.ts'
import { recordOf } from '#core/base/unknown-values.ts'
import { customWorkoutLimits } from '#core/contract/records/limits.ts'
import { CustomWorkoutInput, type Workout, type WorkoutStep } from '#core/contract/records/workout-records.ts'
import { secondsOf } from '#core/training/rides/seconds-of.ts'
import { workoutMetrics } from '#core/training/workouts/workout-metrics.ts'
import { sha256Hex } from './content-hash.ts'
import { parseName } from './workout-name.ts'
import type { WorkoutStore } from './workout-store.ts'

const targetLimits = { low: 30, high: 200 }
const heldPlanLimits = { low: 30, high: 105 }

export function parseCustomWorkout(value: unknown): CustomWorkoutInput {
  const input = CustomWorkoutInput.safeParse(value)
  if (!input.success) {
    const name = recordOf(value)?.name
    // a bad name is worth its own words
    if (typeof name === 'string') parseName(name)
    throw new Error('Invalid custom workout')
  }
  checkCustomWorkout(input.data.steps)
  return { ...input.data, name: parseName(input.data.name) }
}

/** Saves a workout that the rider made or changed. Theirs alone can be changed. */
export async function saveCustomWorkout(
  input: CustomWorkoutInput,
  {
    workouts,
    ownerId,
    now,
  }: { readonly workouts: WorkoutStore; readonly ownerId: EntityId; readonly now: () => Instant },
): Promise<Workout> {
  const existing = input.id === undefined ? undefined : await workouts.get(input.id)
  if (input.id !== undefined && existing?.ownerId !== ownerId) {
    throw new Error('Only a workout you made can be changed.')
  }
  const basedOn = input.basedOnId === undefined ? undefined : await workouts.get(input.basedOnId)
  const workout = customWorkoutRecord(input, { ownerId, at: now(), existing, basedOn })
  await workouts.saveCustom(workout)
  return workout
}

export function customWorkoutRecord(
  input: CustomWorkoutInput,
  {
    ownerId,
    at,
    existing,
    basedOn,
  }: {
    readonly ownerId: EntityId
    readonly at: Instant
    readonly existing?: Workout | undefined
    readonly basedOn?: Workout | undefined
  },
): Workout {
  const id = existing?.id ?? input.id ?? newId('workout')
  const { name, steps, texts, basedOnId } = input
  return present({
    id,
    source: 'custom' as const,
    sourceKey: id,
    contentHash: sha256Hex(JSON.stringify({ name, steps, texts })),
    name,
    description: existing?.description ?? basedOn?.description ?? input.description ?? '',
    tags: [...(existing?.tags ?? basedOn?.tags ?? [])],
    steps: [...steps],
    texts: [...texts],
    ...workoutMetrics(steps),
    ownerId,
    basedOnId,
    createdAt: existing?.createdAt ?? at,
    updatedAt: at,
  })
}

function checkCustomWorkout(steps: readonly WorkoutStep[]): void {
  const { minStepSeconds, maxTotalSeconds } = customWorkoutLimits
  for (const step of steps) {
    if (step.seconds < minStepSeconds) throw new Error(`A step is at least ${minStepSeconds} s.`)
    if (targetsOf(step).some((pct) => !isWithin(pct, targetLimits))) {
      throw new Error(`A target is between ${targetLimits.low}% and ${targetLimits.high}% of FTP.`)
    }
    if (step.kind === 'heart' && !isWithin(step.planPct, heldPlanLimits)) {
      throw new Error(
        `A held step is planned between ${heldPlanLimits.low}% and ${heldPlanLimits.high}% of FTP.`,
      )
    }
  }
  if (secondsOf(steps) > maxTotalSeconds) {
    throw new Error('2 h 30 min is the most a workout can be.')
  }
}

function targetsOf(step: WorkoutStep): readonly number[] {
  if (step.kind === 'steady') return [step.pct]
  return step.kind === 'ramp' ? [step.fromPct, step.toPct] : []
}

function isWithin(value: number, { low, high }: { readonly low: number; readonly high: number }): boolean {
  return value >= low && value <= high
}
