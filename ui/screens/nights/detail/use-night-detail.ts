import { useEffect, useState } from 'react'
import { errorMessageOf } from '#core/base/errors.ts'
import type { EntityId } from '#core/base/ids.ts'
import type { WellnessDetail } from '#core/contract/records/integration-records.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'

type NightDetailReading =
  | { readonly state: 'loading' }
  | { readonly state: 'here'; readonly detail: WellnessDetail }
  | { readonly state: 'failed'; readonly message: string }

/** A night in full, which only the server keeps: every opening asks for it. */
export function useNightDetail(id: EntityId): NightDetailReading {
  const { integrations } = usePlatform()
  const [reading, setReading] = useState<NightDetailReading>({ state: 'loading' })
  useEffect(() => {
    let current = true
    const take = (next: NightDetailReading) => {
      if (current) setReading(next)
    }
    integrations.wellnessDetail(id).then(
      (detail) => take({ state: 'here', detail }),
      (error) => take({ state: 'failed', message: errorMessageOf(error) }),
    )
    return () => {
      current = false
    }
  }, [integrations, id])
  return reading
}
