import { useCallback, useMemo, useState } from 'react'
import { useActivity } from '../usage/recording.ts'
import {
  noOperations,
  type OperationResult,
  type OperationSpec,
  runOperation,
  withoutError,
} from './run-operation.ts'

export interface OperationRunner {
  run<T>(spec: OperationSpec, work: () => Promise<T>): Promise<OperationResult<T>>
  isPending(key: string): boolean
  errorOf(slot: string): string | undefined
  dismiss(slot: string): void
}

/** The calling screen's runner: every action of it that calls a service goes through here. */
export function useOperations(): OperationRunner {
  const activity = useActivity()
  const [state, change] = useState(noOperations)
  const run = useCallback<OperationRunner['run']>(
    (spec, work) => runOperation(spec, work, { change, activity }),
    [activity],
  )
  const dismiss = useCallback((slot: string) => change((latest) => withoutError(latest, slot)), [])
  return useMemo(
    () => ({
      run,
      dismiss,
      isPending: (key) => (state.pending[key] ?? 0) > 0,
      errorOf: (slot) => state.errors[slot],
    }),
    [run, dismiss, state],
  )
}
