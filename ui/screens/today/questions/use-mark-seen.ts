import { useEffect } from 'react'
import type { PlanChange } from '#core/contract/records/goal-records.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'

/** Remembers that the rider has seen a change, as soon as the calling note shows it. */
export function useMarkSeen({ id, seenAt }: PlanChange): void {
  const { bends } = usePlatform()
  const isNew = seenAt === undefined
  useEffect(() => {
    if (!isNew) return
    bends
      .markSeen([id])
      .catch((error) => console.error('[ormelo:ui] could not remember that a change was seen', error))
  }, [bends, id, isNew])
}
