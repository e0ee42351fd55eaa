import { useCallback, useState } from 'react'
import type { EntityId } from '#core/base/ids.ts'
import { useMountEffect } from '../../../kit/hooks/use-mount-effect.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'

/** Whether the rider wants to tell nothing of how this ride felt; not known at first. */
export function useFeltDismissal(rideId: EntityId): {
  readonly dismissed: boolean | undefined
  readonly dismiss: () => void
} {
  const { storage } = usePlatform()
  const [dismissed, setDismissed] = useState<boolean>()
  const key = `ui.feltDismissed.${rideId}`
  useMountEffect(() => {
    const settle = (value: boolean) => setDismissed((known) => known ?? value)
    storage.getSetting(key).then(
      (value) => settle(value === true),
      (error) => {
        console.error('[ormelo:ui] could not read the felt dismissal', error)
        settle(false)
      },
    )
  })
  const dismiss = useCallback(() => {
    setDismissed(true)
    storage
      .setSetting(key, true)
      .catch((error) => console.error('[ormelo:ui] could not keep the felt dismissal', error))
  }, [storage, key])
  return { dismissed, dismiss }
}
