import { type Instant, instantOf } from '#core/base/days.ts'
import { type EntityId, newId } from '#core/base/ids.ts'
import { present } from '#core/base/present.ts'
import { checkRecord, formatIssues } from '#core/contract/records/check-record.ts'
import { Workout } from '#core/contract/records/workout-records.ts'
import { detectHeartTest, detectRampTest } from '#core/training/fitness-tests/test-layouts.ts'
import { workoutMetrics } from '#core/training/workouts/workout-metrics.ts'
import { htmlToText } from '#core/workouts/html-to-text.ts'
import { readZwoWorkout, ZwoParseError, type ZwoWorkout } from '#core/workouts/zwo-reader.ts'
import { giveWay } from '../database/give-way.ts'
import type { SqlAccess } from '../database/sql-access.ts'
import { sha256Hex } from './content-hash.ts'
import {
  type FileOutcome,
  failedFile,
  type ImportReport,
  importReport,
  type LibraryFile,
} from './import-report.ts'
import { markedCollection, markedFamily, markedTest, markedWorkoutId } from './workout-marks.ts'
import { createWorkoutStore, type WorkoutStore } from './workout-store.ts'

interface WorkoutImportOptions {
  readonly now?: () => Instant
  readonly newId?: () => EntityId
  /** Another number brings every file in again. */
  readonly format?: number
}

const currentFormat = 5
const systemNow = () => instantOf(Date.now())
const newWorkoutId = () => newId('workout')

/**
 * Brings files of our own library in, as far as they changed since the last time. They are read before any is
 * stored, so that the database is held for no longer than the writing takes.
 */
export async function importZwoWorkouts(
  db: SqlAccess,
  files: readonly LibraryFile[],
  options: WorkoutImportOptions = {},
): Promise<ImportReport> {
  const hashes = await createWorkoutStore({ db }).hashes('zwo')
  const read: (FileOutcome & { readonly workout?: Workout })[] = []
  for (const file of files) {
    read.push(readLibraryFile(file, hashes, options))
    await giveWay()
  }
  return db.transaction(async (handle) => {
    const store = createWorkoutStore({ db: handle })
    const outcomes: FileOutcome[] = []
    for (const { workout, ...file } of read) {
      try {
        if (workout) await store.upsert(workout)
        outcomes.push(file)
      } catch (error) {
        outcomes.push(failedFile(file.name, error))
      }
    }
    return importReport(outcomes)
  })
}

/** Brings in one of the rider's own files. `present` tells that the same file was brought in before. */
export async function importRiderWorkout(
  store: WorkoutStore,
  file: LibraryFile,
  ownerId: EntityId,
  { now = systemNow, newId: makeId = newWorkoutId }: WorkoutImportOptions = {},
): Promise<{ readonly workout: Workout; readonly present: boolean }> {
  const contentHash = hashWorkoutText(file.text)
  const sourceKey = `rider:${contentHash}`
  const at = now()
  const workout = workoutOf(rebrandWorkout(readZwoWorkout(file.text, file.name)), {
    id: makeId(),
    sourceKey,
    contentHash,
    ownerId,
    createdAt: at,
    updatedAt: at,
  })
  // what the server would refuse must not wait to be sent for ever
  const checked = checkRecord(Workout, workout)
  if (!checked.ok) throw new ZwoParseError(`The workout can’t be kept: ${formatIssues(checked.issues)}`)
  const isPresent = (await store.hashes('zwo')).has(sourceKey)
  if (!isPresent) await store.upsert(workout)
  return { workout, present: isPresent }
}

const testShapes = {
  ramp: {
    detect: detectRampTest,
    fault: 'A ramp test needs at least 5 steps of one length that each climb by the same amount.',
  },
  heart: {
    detect: detectHeartTest,
    fault:
      'A heart-rate test needs three held stages of 6, 6 and 3 minutes at 60, 80 and 90% of max heart rate, then a minute easy.',
  },
} as const

function readLibraryFile(
  file: LibraryFile,
  hashes: Map<string, string>,
  { now = systemNow, newId: makeId = newWorkoutId, format = currentFormat }: WorkoutImportOptions,
): FileOutcome & { readonly workout?: Workout } {
  const { name, text } = file
  try {
    const sourceKey = zwoSourceKey(file)
    const contentHash = hashWorkoutText(text, format)
    const known = hashes.get(sourceKey)
    if (known === contentHash) return { name, outcome: 'unchanged' }

    const test = markedTest(text)
    const read = rebrandWorkout(readZwoWorkout(text))
    if (test && !testShapes[test].detect(read.steps)) throw new ZwoParseError(testShapes[test].fault)
    const at = now()
    const workout = workoutOf(
      read,
      present({
        id: markedWorkoutId(text) ?? makeId(),
        sourceKey,
        contentHash,
        test,
        ...markedFamily(text),
        collection: markedCollection(text) === 'legacy' ? 'legacy' : undefined,
        createdAt: at,
        updatedAt: at,
      }),
    )
    hashes.set(sourceKey, contentHash)
    return { name, outcome: known === undefined ? 'added' : 'updated', workout }
  } catch (error) {
    return failedFile(name, error)
  }
}

function workoutOf(
  read: ZwoWorkout,
  rest: Omit<Workout, 'source' | keyof ZwoWorkout | keyof ReturnType<typeof workoutMetrics>>,
): Workout {
  return present({ source: 'zwo' as const, ...read, ...workoutMetrics(read.steps), ...rest })
}

/** The workout's mark when it has one: a file without goes by its name. */
function zwoSourceKey({ name, text }: LibraryFile): string {
  return markedWorkoutId(text) ?? `file:${name}`
}

function hashWorkoutText(text: string, format = currentFormat): string {
  return sha256Hex(`${format}\n${text}`)
}

/** Texts in plain words and under our own name. The author stays who it is. */
function rebrandWorkout(workout: ZwoWorkout): ZwoWorkout {
  const { author } = workout
  return {
    ...workout,
    name: cleanLibraryText(workout.name) || workout.name,
    description: cleanLibraryText(workout.description),
    ...(author === undefined ? {} : { author: htmlToText(author) }),
    tags: workout.tags.map(cleanLibraryText),
    texts: workout.texts.map((cue) => ({ ...cue, message: cleanLibraryText(cue.message) })),
  }
}

function cleanLibraryText(text: string): string {
  return rebrandText(htmlToText(text))
}

export function rebrandText(text: string): string {
  return text.replace(/trainerroad/gi, (name) => {
    if (name === name.toLowerCase()) return 'ormelo'
    return name === name.toUpperCase() ? 'ORMELO' : 'Ormelo'
  })
}
