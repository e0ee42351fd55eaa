/** Lets everything else that waits for the process run first: the trainer's commands pass through it too. */
export function giveWay(): Promise<void> {
  return new Promise((resolve) => {
    setImmediate(resolve)
  })
}
