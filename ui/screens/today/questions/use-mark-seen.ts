import { useEffect } from 'react'
import { orLog } from '#core/base/or-log.ts'
import type { PlanChange } from '#core/contract/records/goal-records.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'

/** Remembers that the rider has seen a change, as soon as the calling note shows it. */
export function useMarkSeen({ id, seenAt }: PlanChange): void {
  const { bends } = usePlatform()
  const isNew = seenAt === undefined
  useEffect(() => {
    if (!isNew) return
    void orLog(bends.markSeen([id]), '[ormelo:ui] could not remember that a change was seen')
  }, [bends, id, isNew])
}
