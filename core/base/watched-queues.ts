import { observable, type ReadableValue } from './observable-value.ts'
import { type SerialQueue, serialQueue } from './serial-queue.ts'

/** Queues of works that lead to one another. */
export interface WatchedQueues {
  queue(): SerialQueue
  /** True from the moment on when each of them has worked, and none has more to do. */
  readonly haveSettled: ReadableValue<boolean>
}

export function watchedQueues(): WatchedQueues {
  const haveSettled = observable(false)
  const queues: { hasWorked: boolean; tasks: number }[] = []
  return {
    haveSettled,
    queue() {
      const own = { hasWorked: false, tasks: 0 }
      queues.push(own)
      const inTurn = serialQueue()
      const end = () => {
        own.hasWorked = true
        own.tasks -= 1
        if (queues.every(({ hasWorked, tasks }) => hasWorked && tasks === 0)) haveSettled.set(true)
      }
      return (task) => {
        own.tasks += 1
        const result = inTurn(task)
        result.then(end, end)
        return result
      }
    },
  }
}
