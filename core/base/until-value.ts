import type { ReadableValue } from './observable-value.ts'

/** Resolves once the cell holds the value, or when the signal ends the wait. */
export function untilValue<T>(cell: ReadableValue<T>, value: T, signal?: AbortSignal): Promise<void> {
  if (cell.get() === value || signal?.aborted) return Promise.resolve()
  return new Promise((resolve) => {
    const end = () => {
      unsubscribe()
      signal?.removeEventListener('abort', end)
      resolve()
    }
    const unsubscribe = cell.subscribe((next) => {
      if (next === value) end()
    })
    signal?.addEventListener('abort', end)
  })
}
