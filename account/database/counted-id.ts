import { type EntityId, type EntityKind, idFromKey } from '#core/base/ids.ts'

/** The id that every device gives to the record of a key. Where another record has it, the key is counted on. */
export async function countedId(
  kind: EntityKind,
  key: string,
  timeMs: number,
  isTaken: (id: EntityId) => boolean | Promise<boolean>,
): Promise<EntityId> {
  for (let count = 1; ; count += 1) {
    const id = await idFromKey(kind, count === 1 ? key : `${key}:${count}`, timeMs)
    if (!(await isTaken(id))) return id
  }
}
