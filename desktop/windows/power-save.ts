import type { PowerSave } from '../app-handlers.ts'

/** Numbers the requests to keep the display awake, and asks for it while any is open. */
export function createPowerSave(keepAwake: (on: boolean) => void): PowerSave {
  const open = new Set<number>()
  let lastId = 0
  return {
    start() {
      lastId += 1
      open.add(lastId)
      keepAwake(true)
      return lastId
    },
    stop(id) {
      if (open.delete(id) && open.size === 0) keepAwake(false)
    },
  }
}
