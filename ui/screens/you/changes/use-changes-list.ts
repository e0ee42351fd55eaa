import { useCallback, useState } from 'react'
import type { ChangeRecord } from '#platform/rider/changes/change-record.ts'
import { useLatestRequest } from '../../../kit/hooks/use-latest-request.ts'
import { useMountEffect } from '../../../kit/hooks/use-mount-effect.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'

export type ChangesRead =
  | { readonly state: 'loading' }
  | { readonly state: 'read'; readonly entries: readonly ChangeRecord[] }
  | { readonly state: 'failed'; readonly retry: () => void }

interface ChangesListRead {
  readonly read: ChangesRead
  /** Asks again; what was read before stays until then. */
  readonly reload: () => void
}

/** The log of the rider's changes, read when the component is first shown and when another computer changed it. */
export function useChangesList(): ChangesListRead {
  const { changes } = usePlatform()
  const [read, setRead] = useState<ChangesRead>({ state: 'loading' })
  const beginRequest = useLatestRequest()

  const reload = useCallback(() => {
    const stale = beginRequest()
    const show = (next: ChangesRead) => {
      if (!stale()) setRead(next)
    }
    const retry = () => {
      setRead({ state: 'loading' })
      reload()
    }
    changes.list().then(
      (entries) => show({ state: 'read', entries }),
      (error) => {
        console.error('[ormelo:ui] could not read the changes', error)
        show({ state: 'failed', retry })
      },
    )
  }, [changes, beginRequest])
  useMountEffect(() => {
    reload()
    return changes.onExternalChange(reload)
  })
  return { read, reload }
}
