let lastTurn = Promise.resolve()

/**
 * Lets everything else that waits for the process run first: the trainer's commands pass through it too. Of several
 * jobs one alone goes on in each turn of its loop.
 */
export function giveWay(): Promise<void> {
  lastTurn = lastTurn.then(
    () =>
      new Promise((resolve) => {
        setImmediate(resolve)
      }),
  )
  return lastTurn
}
