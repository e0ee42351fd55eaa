import { useEffect, useRef } from 'react'
import type { EntityId } from '#core/base/ids.ts'
import type { PlanChange } from '#core/contract/goal-records.ts'
import { usePlatform } from '../../kit/hooks/use-platform.tsx'

/** Remembers that the rider has seen these changes. */
export function useMarkSeen(shown: readonly (PlanChange | undefined)[]): void {
  const { bends } = usePlatform()
  const told = useRef(new Set<EntityId>())
  const ids = shown.flatMap((change) => (change && !change.seenAt ? [change.id] : [])).join(' ')
  useEffect(() => {
    const unseen = ids.split(' ').filter((id) => id !== '' && !told.current.has(id))
    if (unseen.length === 0) return
    for (const id of unseen) told.current.add(id)
    bends.markSeen(unseen).catch(() => undefined)
  }, [bends, ids])
}
