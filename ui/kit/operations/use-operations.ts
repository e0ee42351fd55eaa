import { useCallback, useMemo, useState } from 'react'
import { useActivity } from '../usage/recording.ts'
import {
  noOperations,
  type OperationResult,
  type OperationSpec,
  runOperation,
  withoutError,
} from './run-operation.ts'

export interface OperationRunner<Key extends string = string> {
  readonly run: <T>(spec: OperationSpec<Key>, work: () => Promise<T>) => Promise<OperationResult<T>>
  readonly isPending: (key: Key) => boolean
  readonly errorOf: (slot: Key) => string | undefined
  readonly dismiss: (slot: Key) => void
}

/**
 * The calling screen's runner: every action of it that calls a service goes through here. A runner that several
 * files use is given its keys, so that none of them can start what no other shows the failure of.
 */
export function useOperations<Key extends string = string>(): OperationRunner<Key> {
  const activity = useActivity()
  const [state, change] = useState(noOperations)
  const run = useCallback<OperationRunner<Key>['run']>(
    (spec, work) => runOperation(spec, work, { change, activity }),
    [activity],
  )
  const dismiss = useCallback((slot: Key) => change((latest) => withoutError(latest, slot)), [])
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
