import type { ReadableValue } from '#core/base/observable-value.ts'

/** For the cells of a store that begins its work when somebody watches one of them for the first time. */
export function onFirstWatch(begin: () => void): <T>(cell: ReadableValue<T>) => ReadableValue<T> {
  let hasBegun = false
  return (cell) => ({
    get: cell.get,
    subscribe(listener) {
      const stop = cell.subscribe(listener)
      if (!hasBegun) {
        hasBegun = true
        begin()
      }
      return stop
    },
  })
}
