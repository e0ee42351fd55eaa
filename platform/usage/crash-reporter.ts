import { describeFailure } from '#core/base/failure.ts'
import type { Unsubscribe } from '#core/base/observable-value.ts'
import type { FailureReporter } from '#core/contract/usage/failure-reporter.ts'
import { componentStackOf, reportUncaught } from '#core/contract/usage/page-failures.ts'

/** Tells of the errors that nothing on the page caught. */
interface CrashReporter {
  install(page: Window): Unsubscribe
  readonly attach: FailureReporter['attach']
  /** For the root that the page is drawn into. */
  readonly rootErrorHandlers: {
    onUncaughtError(error: unknown, info: DrawingInfo): void
    onCaughtError(error: unknown, info: DrawingInfo): void
    onRecoverableError(error: unknown, info: DrawingInfo): void
  }
}

interface DrawingInfo {
  readonly componentStack?: string | null | undefined
}

export function createCrashReporter(reporter: FailureReporter): CrashReporter {
  const installed = new WeakSet<Window>()
  /** A failure to draw comes a second time, as an error event of the window. */
  const reported = new WeakSet<object>()

  function reportDrawing(
    error: unknown,
    info: DrawingInfo,
    mark: { readonly caught?: true; readonly recovered?: true } = {},
  ): void {
    if (typeof error === 'object' && error !== null) reported.add(error)
    const failure = describeFailure(error, 'The page failed to draw')
    reporter.report('crash', { ...failure, ...componentStackOf(info), ...mark })
  }

  const onError = ({ error, message }: ErrorEvent) => {
    if (typeof error === 'object' && error !== null && reported.has(error)) return
    reporter.report('crash', describeFailure(error, message))
  }
  const onRejection = ({ reason }: PromiseRejectionEvent) =>
    reporter.report('unhandled-rejection', describeFailure(reason, 'A promise failed with no reason'))

  return {
    install(page) {
      if (installed.has(page)) return () => {}
      installed.add(page)
      page.addEventListener('error', onError)
      page.addEventListener('unhandledrejection', onRejection)
      return () => {
        page.removeEventListener('error', onError)
        page.removeEventListener('unhandledrejection', onRejection)
        installed.delete(page)
      }
    },
    attach: reporter.attach,
    rootErrorHandlers: {
      onUncaughtError(error, info) {
        reportDrawing(error, info)
        reportUncaught(error)
      },
      onCaughtError(error, info) {
        reportDrawing(error, info, { caught: true })
        console.error(error, info.componentStack)
      },
      onRecoverableError(error, info) {
        reportDrawing(error, info, { recovered: true })
        reportUncaught(error)
      },
    },
  }
}
