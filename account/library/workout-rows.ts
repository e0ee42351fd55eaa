import { isNumber, recordOf } from '#core/base/unknown-values.ts'
import { readStep, type StepFault } from '#core/contract/inputs/stored-steps.ts'
import type { WorkoutSummary } from '#core/contract/records/library-views.ts'
import {
  Workout,
  type WorkoutStep,
  WorkoutTest,
  type WorkoutText,
} from '#core/contract/records/workout-records.ts'
import { type PowerZoneNumber, powerZones } from '#core/training/zones.ts'
import {
  amount,
  type ColumnKinds,
  columnOf,
  json,
  known,
  number,
  plain,
  recordColumns,
  required,
  text,
} from '../database/record-table.ts'
import type { SqlValue } from '../database/sql-access.ts'

/** The other lengths of a workout are found as it is read. */
const summaryFields: ColumnKinds<Omit<WorkoutSummary, 'lengths'>> = {
  id: plain,
  name: plain,
  description: plain,
  author: text,
  tags: { ...json, read: (column) => parseStringList(column, 'tags') },
  steps: { ...json, read: parseStoredWorkoutSteps },
  durationSeconds: amount,
  load: amount,
  effort: amount,
  weightedPct: amount,
  dominantZone: { ...plain, read: zoneOf },
  secondsInZone: { ...json, read: (column) => parseNumberList(column, 'seconds_in_zone') },
  test: required(WorkoutTest, (test) => `unknown test ${test}`),
  collection: { ...plain, absent: 'library', read: (column) => (column === 'legacy' ? column : undefined) },
  familyId: text,
  rung: number,
  ownerId: text,
  basedOnId: text,
  source: known(Workout.shape.source),
}
const summary = recordColumns<Omit<WorkoutSummary, 'lengths'>>(summaryFields)
const whole = recordColumns<Omit<Workout, 'lengths'>>({
  ...summaryFields,
  source: required(Workout.shape.source, (source) => `unknown workout source ${source}`),
  sourceKey: plain,
  contentHash: plain,
  texts: { ...json, read: parseStoredTextCues },
  createdAt: plain,
  updatedAt: plain,
})

export const workoutSummaryColumns = summary.names.join(', ')
/** Fail for a row that is no workout any more. */
export const workoutSummaryFromRow = summary.fromRow
export const { fromRow: workoutFromRow, rowOf: rowOfWorkout } = whole

/** What the library alone says of a workout: an edit of the rider's own neither tells nor changes it. */
export const libraryFields = [
  'author',
  'test',
  'collection',
  'familyId',
  'rung',
] as const satisfies (keyof Workout)[]
const madeFields: readonly (keyof Workout)[] = ['id', 'source', 'sourceKey', 'ownerId', 'createdAt']
const unedited = [...madeFields, ...libraryFields].map(columnOf)
export const editedColumns = whole.names.filter((name) => !unedited.includes(name))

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
