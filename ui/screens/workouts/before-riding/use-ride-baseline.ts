import { useMemo, useState } from 'react'
import type { HeldTargetSetting } from '#core/contract/records/checkpoint-records.ts'
import { defaultHeldTarget, isHeldTargetSetting } from '#core/training/heart/held-heart-target.ts'
import { rideSettingKeys } from '#platform/ride/ride-settings.ts'
import { useMountEffect } from '../../../kit/hooks/use-mount-effect.ts'
import { useObservableValue } from '../../../kit/hooks/use-observable-value.ts'
import { useMaxHeartRate } from '../../../parts/services/use-max-heart-rate.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'

/** The rider's numbers that say what a workout will ask of them. */
export interface RideBaseline {
  readonly ftpWatts: number
  readonly maxHeartRateBpm?: number
  readonly heldTarget?: HeldTargetSetting
}

export function useRideBaseline(): RideBaseline {
  const { athlete, storage } = usePlatform()
  const { ftpWatts } = useObservableValue(athlete.settings)
  const maxHeartRateBpm = useMaxHeartRate()
  const [heldTarget, setHeldTarget] = useState<HeldTargetSetting>()

  useMountEffect(() => {
    let shown = true
    storage.getSetting(rideSettingKeys.heldTarget).then(
      (stored) => {
        if (shown) setHeldTarget(isHeldTargetSetting(stored) ? stored : defaultHeldTarget)
      },
      // one that can't be read stays unknown: the texts then do without it
      () => {},
    )
    return () => {
      shown = false
    }
  })

  return useMemo(() => ({ ftpWatts, maxHeartRateBpm, heldTarget }), [ftpWatts, maxHeartRateBpm, heldTarget])
}
