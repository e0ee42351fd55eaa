import type { ReadableValue } from './observable-value.ts'

/** Settles when the cell holds true, at once when it already does. */
export function whenTrue(cell: ReadableValue<boolean>): Promise<void> {
  if (cell.get()) return Promise.resolve()
  return new Promise((resolve) => {
    const stop = cell.subscribe((value) => {
      if (!value) return
      stop()
      resolve()
    })
  })
}
