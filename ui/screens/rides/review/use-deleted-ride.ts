import { useEffect, useEffectEvent } from 'react'
import type { EntityId } from '#core/base/ids.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'

/** Tells when the ride that is looked at is gone, as it was deleted on another computer. */
export function useDeletedRide(rideId: EntityId, onDeleted: () => void): void {
  const { rides } = usePlatform()
  const tell = useEffectEvent(onDeleted)
  useEffect(() => {
    let isOpen = true
    const look = async () => {
      const ride = await rides.get(rideId)
      if (!ride && isOpen) tell()
    }
    const stop = rides.version.subscribe(() => {
      // one that can't be read is still there
      look().catch(() => {})
    })
    return () => {
      isOpen = false
      stop()
    }
  }, [rides, rideId])
}
