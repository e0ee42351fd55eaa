export type SerialQueue = <T>(task: () => T | Promise<T>) => Promise<T>

/** Runs tasks one after another in call order; a task that fails does not stop the next. */
export function serialQueue(): SerialQueue {
  let last: Promise<unknown> = Promise.resolve()
  return (task) => {
    const result = last.then(task)
    last = result.catch(() => undefined)
    return result
  }
}
