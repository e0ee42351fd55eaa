import { createSettingsStore } from '../database/settings-store.ts'
import type { SqlAccess } from '../database/sql-access.ts'

/** Reads a number and writes the next one, again and again: a write that another one overtook would be missing. */
export async function countUp(db: SqlAccess, rounds: number): Promise<void> {
  for (let round = 0; round < rounds; round += 1) {
    await db.transaction(async (handle) => {
      const settings = createSettingsStore(handle)
      const count = Number((await settings.stored.get('count')) ?? 0)
      await settings.stored.set('count', count + 1)
    })
    await new Promise((resolve) => setImmediate(resolve))
  }
}
