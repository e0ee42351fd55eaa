import { type EntityId, type EntityKind, idFromKey } from '#core/base/ids.ts'

// part of every id: another time would make another library beside the one a rider already has
const libraryTime = Date.UTC(2026, 0, 5)

/** The same id for the same key at every build, because plans name workouts by it. */
export function seedId(kind: EntityKind, key: string): Promise<EntityId> {
  return idFromKey(kind, key, libraryTime)
}
