import { describeFailure, type FailureDescription } from '#core/base/failure.ts'

type CrashKind = 'crash' | 'unhandled-rejection'

export interface CrashHooks {
  tell(kind: CrashKind, failure: FailureDescription): void
  riding(): boolean
  flush(): Promise<void>
  ask(): Promise<'restart' | 'quit'>
  restart(): void
  quit(): void
  readonly wait?: (ms: number) => Promise<void>
}

interface CrashHandler {
  /** Asks now, if a crash during the ride left the question open. */
  rideEnded(): void
}

const flushWaitMs = 2_000

/** After an uncaught exception the rider is asked to restart, but never during a ride. */
export function installCrashHandler(
  target: Pick<NodeJS.Process, 'on'>,
  hooks: CrashHooks,
  fallbackMessage: string,
): CrashHandler {
  const wait = hooks.wait ?? ((ms) => new Promise<void>((resolve) => setTimeout(resolve, ms).unref()))
  let restartIsDue = false
  let isAsked = false

  const tell = (kind: CrashKind, error: unknown) => {
    try {
      hooks.tell(kind, describeFailure(error, fallbackMessage))
    } catch {
      // telling is what failed, so there is no one left to tell
    }
  }

  const askToRestart = async () => {
    if (isAsked) return
    isAsked = true
    await Promise.race([hooks.flush().catch(() => undefined), wait(flushWaitMs)])
    const answer = await hooks.ask().catch(() => 'restart' as const)
    if (answer === 'restart') hooks.restart()
    else hooks.quit()
  }

  target.on('uncaughtException', (error: unknown) => {
    tell('crash', error)
    if (hooks.riding()) restartIsDue = true
    else askToRestart()
  })
  target.on('unhandledRejection', (reason: unknown) => tell('unhandled-rejection', reason))

  return {
    rideEnded() {
      if (!restartIsDue || hooks.riding()) return
      restartIsDue = false
      askToRestart()
    },
  }
}
