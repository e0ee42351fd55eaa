import type { ReadableValue } from '#core/base/observable-value.ts'

/** The cell, whose store begins its work when somebody watches it for the first time. */
export function onFirstWatch<T>(cell: ReadableValue<T>, begin: () => void): ReadableValue<T> {
  let watched = false
  return {
    get: cell.get,
    subscribe(listener) {
      const stop = cell.subscribe(listener)
      if (!watched) {
        watched = true
        begin()
      }
      return stop
    },
  }
}
