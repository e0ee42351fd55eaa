import { describeFailure } from '#core/base/failure.ts'
import type { BleCrashMessage } from '#core/devices/messages.ts'

type PostCrash = (message: BleCrashMessage) => void

/** Reports what nobody caught. It only listens: the process ends as it would without it. */
export function watchCrashes(source: NodeJS.Process, post: PostCrash, fallback: string): void {
  source.on('uncaughtExceptionMonitor', (error, origin) => {
    const name = origin === 'unhandledRejection' ? 'unhandled-rejection' : 'crash'
    try {
      post({ type: 'bleCrash', name, crash: describeFailure(error, fallback) })
    } catch {
      // the process is ending already
    }
  })
}
