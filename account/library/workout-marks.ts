import { type EntityId, isEntityId } from '#core/base/ids.ts'
import type { Workout, WorkoutCollection } from '#core/contract/records/workout-records.ts'
import { ZwoParseError } from '#core/workouts/zwo-reader.ts'

// Comments in our own workout files that say what the format has no place for.

/** A mark that is no workout id is no mark. */
export function markedWorkoutId(text: string): EntityId | undefined {
  const id = markOf(text, 'id')
  return isEntityId('workout', id) ? id : undefined
}

export function markedTest(text: string): Workout['test'] {
  const test = markOf(text, 'test')
  if (test === undefined || test === 'ramp' || test === 'heart') return test
  throw new ZwoParseError(`Unknown test "${test}"`)
}

export function markedCollection(text: string): WorkoutCollection {
  const collection = markOf(text, 'collection') ?? 'library'
  if (collection === 'library' || collection === 'legacy') return collection
  throw new ZwoParseError(`Unknown collection "${collection}"`)
}

export function markedFamily(text: string): Pick<Workout, 'familyId' | 'rung'> {
  const [, familyId, rungText] = /<!--\s*ormelo family="([^"]*)"\s+rung="([^"]*)"\s*-->/.exec(text) ?? []
  if (familyId === undefined) {
    if (!/<!--\s*ormelo family=/.test(text)) return {}
    throw new ZwoParseError('The family marker needs a family id and a rung')
  }
  if (!isEntityId('family', familyId)) throw new ZwoParseError(`"${familyId}" is not a family id`)
  const rung = /^\d+$/.test(rungText ?? '') ? Number(rungText) : 0
  if (rung < 1 || rung > 50) throw new ZwoParseError(`"${rungText}" is not a rung`)
  return { familyId, rung }
}

function markOf(text: string, name: 'id' | 'test' | 'collection'): string | undefined {
  return new RegExp(`<!--\\s*ormelo ${name}="([^"]*)"\\s*-->`).exec(text)?.[1]
}
