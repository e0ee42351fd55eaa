import { Button } from '../kit/Button.tsx'
import { Notice } from '../kit/Notice.tsx'
import { stripFailurePrefix } from '../kit/operations/strip-failure-prefix.ts'
import type { OperationRunner } from '../kit/operations/use-operations.ts'

export interface OperationNoticeProps {
  readonly operations: Pick<OperationRunner, 'errorOf' | 'dismiss'>
  readonly slot: string
  /** What the operation says before the cause. */
  readonly failure: string
  readonly onRetry?: (() => void) | undefined
}

/** Says why one of the rider's actions failed, until they put it away. */
export function OperationNotice({ operations, slot, failure, onRetry }: OperationNoticeProps) {
  const error = operations.errorOf(slot)
  if (!error) return null
  return (
    <Notice
      tone="error"
      title={failure}
      action={onRetry && <Button onClick={onRetry}>Try again</Button>}
      onDismiss={() => operations.dismiss(slot)}
    >
      {stripFailurePrefix(error, failure)}
    </Notice>
  )
}
