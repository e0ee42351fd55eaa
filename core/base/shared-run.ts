import type { SerialQueue } from './serial-queue.ts'

/** Runs the task in the queue. Whoever asks while a run still waits to start gets that run. */
export function sharedRun<T>(inTurn: SerialQueue, task: () => T | Promise<T>): () => Promise<T> {
  let waiting: Promise<T> | undefined
  return () => {
    waiting ??= inTurn(() => {
      waiting = undefined
      return task()
    })
    return waiting
  }
}
