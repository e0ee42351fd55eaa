import { useMemo } from 'react'
import type { HeldTargetSetting } from '#core/contract/records/checkpoint-records.ts'
import { appSettings } from '#core/contract/settings/app-settings.ts'
import { useObservableValue } from '../../../kit/hooks/use-observable-value.ts'
import { useMaxHeartRate } from '../../../parts/services/use-max-heart-rate.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import { useSetting } from '../../../parts/settings/use-setting.ts'

/** The rider's numbers that say what a workout will ask of them. */
export interface RideBaseline {
  readonly ftpWatts: number
  readonly maxHeartRateBpm?: number | undefined
  readonly heldTarget?: HeldTargetSetting | undefined
}

export function useRideBaseline(): RideBaseline {
  const { athlete } = usePlatform()
  const { ftpWatts } = useObservableValue(athlete.settings)
  const maxHeartRateBpm = useMaxHeartRate()
  const { value, loaded } = useSetting(appSettings.heldTarget)
  const heldTarget = loaded ? value : undefined

  return useMemo(() => ({ ftpWatts, maxHeartRateBpm, heldTarget }), [ftpWatts, maxHeartRateBpm, heldTarget])
}
