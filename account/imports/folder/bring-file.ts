import type { Instant } from '#core/base/days.ts'
import type { EntityId } from '#core/base/ids.ts'
import type { FolderArrival } from '#core/contract/records/session-state.ts'
import { decodeXml } from '#core/workouts/decode-xml.ts'
import { RideFileError } from '#core/workouts/ride-files/ride-file-import.ts'
import { ZwoParseError } from '#core/workouts/zwo-reader.ts'
import { importRiderWorkout } from '../../library/workout-import.ts'
import type { WorkoutStore } from '../../library/workout-store.ts'
import type { Log } from '../../log.ts'
import { isPassingFailure } from '../passing-failure.ts'
import type { RideImport } from '../ride-import.ts'
import { arrivalKind, fileKey, type LocalFile } from './local-file.ts'

interface BringFileOptions {
  readonly workouts: WorkoutStore
  /** Owns the workouts that come in. */
  readonly userId: EntityId
  readonly session: RideImport
  readonly batchId: string
  readonly now: () => Instant
  readonly log: Log
}

/** Brings in one ride or workout, and tells what became of it. Fails only where the file may come in another time. */
export async function bringFile(
  file: LocalFile,
  { workouts, userId, session, batchId, now, log }: BringFileOptions,
): Promise<FolderArrival> {
  const kind = arrivalKind(file.name) === 'workout' ? 'workout' : 'ride'
  const arrival = { id: fileKey(file), name: file.name, kind, at: now(), batchId } as const
  const skipped = (error: unknown): FolderArrival => {
    if (isPassingFailure(error)) throw error
    const isExpected = error instanceof RideFileError || error instanceof ZwoParseError
    if (!isExpected) log(`folder: could not bring in ${file.name}`, error)
    return { ...arrival, outcome: 'skipped' }
  }
  try {
    if (kind === 'workout') {
      const text = decodeXml(await file.read())
      const brought = await importRiderWorkout(workouts, { name: file.name, text }, userId, { now })
      const { id: workoutId, name: workoutName } = brought.workout
      return brought.present
        ? { ...arrival, outcome: 'present', workoutName }
        : { ...arrival, outcome: 'added', workoutId, workoutName }
    }
    const outcome = await session.add({ bytes: await file.read(), label: file.name, requireCycling: true })
    if (outcome.kind === 'failed') throw outcome.error
    if (outcome.kind === 'short') return { ...arrival, outcome: 'skipped' }
    const { kind: result, ...ride } = outcome
    return { ...arrival, outcome: result, ...ride }
  } catch (error) {
    return skipped(error)
  }
}
