import { useMountEffect } from '../../kit/hooks/use-mount-effect.ts'
import { useObservableValue } from '../../kit/hooks/use-observable-value.ts'
import { usePlatform } from './use-platform.tsx'

/** The rider's maximum heart rate, as it is known now. */
export function useMaxHeartRate(): number | undefined {
  const { baseline } = usePlatform()
  useMountEffect(() => {
    // what can't be read stays unknown: the screen does without it
    if (!baseline.baseline.get()) baseline.refresh().catch(() => {})
  })
  return useObservableValue(baseline.baseline)?.maxHr?.value
}
