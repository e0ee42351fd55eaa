import { useState } from 'react'
import type { PlanLibrary } from '#core/contract/records/library-views.ts'
import { useLatestRequest } from '../../../kit/hooks/use-latest-request.ts'
import { useMountEffect } from '../../../kit/hooks/use-mount-effect.ts'
import { useOperations } from '../../../kit/operations/use-operations.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'

export const listFailure = 'Couldn’t load training plans'

/** The plans of the library, read again when a download of them has ended. */
export function usePlanLibrary() {
  const { plans } = usePlatform()
  const { run, errorOf } = useOperations()
  const [listed, setListed] = useState<PlanLibrary>()
  const beginRequest = useLatestRequest()

  const load = async () => {
    const stale = beginRequest()
    const result = await run({ key: 'list', operation: 'listPlans', failure: listFailure, stale }, () =>
      plans.list(),
    )
    if (result.ok && !stale()) setListed(result.value)
  }
  useMountEffect(() => {
    void load()
    let before = plans.library.get().state
    return plans.library.subscribe(() => {
      const { state } = plans.library.get()
      if (before === 'importing' && state === 'ready') void load()
      before = state
    })
  })
  return { listed, error: errorOf('list'), reload: () => void load() }
}
