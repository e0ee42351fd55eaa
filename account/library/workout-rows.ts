import { present } from '#core/base/present.ts'
import { isNumber, recordOf } from '#core/base/unknown-values.ts'
import { readStep, type StepFault } from '#core/contract/inputs/stored-steps.ts'
import type { WorkoutSummary } from '#core/contract/records/library-views.ts'
import type { Workout, WorkoutStep, WorkoutText } from '#core/contract/records/workout-records.ts'
import { type PowerZoneNumber, powerZones } from '#core/training/zones.ts'
import { numberOf, textOf } from '../database/columns.ts'
import type { SqlRow, SqlValue } from '../database/sql-access.ts'

export const workoutSummaryColumns = `id, name, description, author, tags, steps, duration_seconds, load, effort,
  weighted_pct, dominant_zone, seconds_in_zone, test, collection, family_id, rung, owner_id, based_on_id, source`

export function workoutSummaryFromRow(row: SqlRow): WorkoutSummary {
  const { test, source } = row
  if (test !== null && test !== 'ramp' && test !== 'heart') throw new Error(`unknown test ${test}`)
  return present({
    id: String(row.id),
    name: String(row.name),
    description: String(row.description),
    author: textOf(row.author),
    tags: parseStringList(row.tags, 'tags'),
    steps: parseStoredWorkoutSteps(row.steps),
    durationSeconds: Number(row.duration_seconds),
    load: Number(row.load),
    effort: Number(row.effort),
    weightedPct: Number(row.weighted_pct),
    dominantZone: zoneOf(row.dominant_zone),
    secondsInZone: parseNumberList(row.seconds_in_zone, 'seconds_in_zone'),
    test: test ?? undefined,
    collection: row.collection === 'legacy' ? ('legacy' as const) : undefined,
    familyId: textOf(row.family_id),
    rung: numberOf(row.rung),
    ownerId: textOf(row.owner_id),
    basedOnId: textOf(row.based_on_id),
    source: source === 'zwo' || source === 'custom' ? source : undefined,
  })
}

export function workoutFromRow(row: SqlRow): Workout {
  const { source, ...summary } = workoutSummaryFromRow(row)
  if (!source) throw new Error(`unknown workout source ${row.source}`)
  return {
    ...summary,
    source,
    sourceKey: String(row.source_key),
    contentHash: String(row.content_hash),
    texts: parseStoredTextCues(row.texts),
    createdAt: String(row.created_at),
    updatedAt: String(row.updated_at),
  }
}

export function rowOfWorkout(workout: Workout): SqlRow {
  return {
    id: workout.id,
    source: workout.source,
    source_key: workout.sourceKey,
    content_hash: workout.contentHash,
    name: workout.name,
    description: workout.description,
    author: workout.author ?? null,
    tags: JSON.stringify(workout.tags),
    steps: JSON.stringify(workout.steps),
    texts: JSON.stringify(workout.texts),
    duration_seconds: workout.durationSeconds,
    load: workout.load,
    effort: workout.effort,
    weighted_pct: workout.weightedPct,
    dominant_zone: workout.dominantZone,
    seconds_in_zone: JSON.stringify(workout.secondsInZone),
    created_at: workout.createdAt,
    updated_at: workout.updatedAt,
    owner_id: workout.ownerId ?? null,
    test: workout.test ?? null,
    collection: workout.collection ?? 'library',
    family_id: workout.familyId ?? null,
    rung: workout.rung ?? null,
    based_on_id: workout.basedOnId ?? null,
  }
}

const stepFaults: Readonly<Record<StepFault, string>> = {
  duration: 'step has no duration',
  steady: 'steady step has no target',
  ramp: 'ramp step has no targets',
  heart: 'held step has no targets',
  kind: 'unknown step kind',
}

export function parseStoredWorkoutSteps(text: SqlValue | undefined): WorkoutStep[] {
  return parseList(text, 'steps is not a list').map((entry) => {
    const step = readStep(entry)
    if (typeof step === 'string') throw new Error(stepFaults[step])
    return step
  })
}

function parseStoredTextCues(text: SqlValue | undefined): WorkoutText[] {
  return parseList(text, 'texts is not a list').map((entry) => {
    const { atSeconds, message } = recordOf(entry) ?? {}
    if (!isNumber(atSeconds) || typeof message !== 'string') throw new Error('text cue is malformed')
    return { atSeconds, message }
  })
}

export function parseStringList(text: SqlValue | undefined, column: string): string[] {
  const fault = `${column} is not a list of strings`
  return parseList(text, fault).map((entry) => {
    if (typeof entry !== 'string') throw new Error(fault)
    return entry
  })
}

export function parseNumberList(text: SqlValue | undefined, column: string): number[] {
  const fault = `${column} is not a list of numbers`
  return parseList(text, fault).map((entry) => {
    if (!isNumber(entry)) throw new Error(fault)
    return entry
  })
}

function parseList(text: SqlValue | undefined, fault: string): readonly unknown[] {
  const list: unknown = JSON.parse(String(text))
  if (!Array.isArray(list)) throw new Error(fault)
  return list
}

export function zoneOf(value: SqlValue | undefined): PowerZoneNumber {
  const zone = powerZones.find((known) => known.zone === value)?.zone
  if (!zone) throw new Error('dominant_zone is not a zone')
  return zone
}
