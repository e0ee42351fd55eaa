import { useState } from 'react'
import { useMountEffect } from '../../../kit/hooks/use-mount-effect.ts'
import { useOperations } from '../../../kit/operations/use-operations.ts'

type FirstAnswer<T> =
  | { readonly state: 'asking' }
  | {
      readonly state: 'failed'
      readonly failure: string
      readonly error: string
      readonly onRetry: () => void
    }
  | { readonly state: 'answered'; readonly value: T }

/** What a dialog has to know before it can offer anything. */
export function useFirstAnswer<T>(question: {
  readonly operation: string
  readonly failure: string
  readonly ask: () => Promise<T>
}): FirstAnswer<T> {
  const { operation, failure, ask } = question
  const { run, errorOf } = useOperations()
  const [answer, setAnswer] = useState<{ readonly value: T }>()
  const onRetry = async () => {
    const result = await run({ key: 'first', operation, failure }, ask)
    if (result.ok) setAnswer({ value: result.value })
  }
  useMountEffect(() => {
    void onRetry()
  })
  const error = errorOf('first')
  if (answer) return { state: 'answered', value: answer.value }
  return error === undefined ? { state: 'asking' } : { state: 'failed', failure, error, onRetry }
}
