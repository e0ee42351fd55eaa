import { observable, type ReadableValue, type Unsubscribe } from '#core/base/observable-value.ts'
import { setChanged } from '#core/base/same-data.ts'

export interface FollowedValue<T> {
  readonly value: ReadableValue<T>
  /** Asks anew. A failure is logged and leaves the value. */
  refresh(): Promise<void>
}

/** A state of the main process: asked for once, then told by its event. */
export function followValue<T>(
  initial: T,
  source: {
    readonly subscribe: (listener: (value: T) => void) => Unsubscribe
    readonly read: () => Promise<T>
    /** Said of a reading that failed. */
    readonly name: string
  },
): FollowedValue<T> {
  const value = observable(initial)
  let told = 0
  source.subscribe((next) => {
    told += 1
    setChanged(value, next)
  })
  return {
    value,
    async refresh() {
      const toldBefore = told
      try {
        const read = await source.read()
        // what was told in the meantime is newer than the answer
        if (told === toldBefore) setChanged(value, read)
      } catch (error) {
        console.error(`[page] could not read ${source.name}`, error)
      }
    },
  }
}
