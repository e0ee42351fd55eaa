import { useCallback } from 'react'
import { type ActionRecorder, useActionRecorder } from '../../../kit/usage/use-recorders.ts'
import { useStageLook } from '../stage/stage-look.ts'

/** Records what the rider did in the first run, with the look that they see. */
export function useFirstRunRecorder(): (
  name: Parameters<ActionRecorder>[0],
  data?: Parameters<ActionRecorder>[1],
) => void {
  const record = useActionRecorder()
  const { look } = useStageLook()
  return useCallback((name, data) => record(name, { ...data, look }, 'first-run'), [record, look])
}
