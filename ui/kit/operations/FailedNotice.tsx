import { Notice } from '../Notice.tsx'
import { stripFailurePrefix } from './strip-failure-prefix.ts'

/** Titled by what failed, with the cause as its text; nothing without an error. */
export function FailedNotice(props: {
  readonly failure: string
  readonly title?: string
  readonly error: string | undefined
  readonly onRetry?: (() => void) | undefined
  readonly onDismiss?: () => void
}) {
  const { failure, title = failure, error, onRetry, onDismiss } = props
  if (error === undefined) return null
  return (
    <Notice
      tone="error"
      title={title}
      {...(onRetry ? { onRetry } : {})}
      {...(onDismiss ? { onDismiss } : {})}
    >
      {stripFailurePrefix(error, failure)}
    </Notice>
  )
}
