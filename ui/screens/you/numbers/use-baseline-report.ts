import { useCallback, useState } from 'react'
import type { BaselineReport } from '#core/training/baselines/baseline-report.ts'
import { useMountEffect } from '../../../kit/hooks/use-mount-effect.ts'
import { useObservableValue } from '../../../kit/hooks/use-observable-value.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'

/** What is known about the rider, worked out when nobody has asked for it yet. */
export function useBaselineReport(): {
  readonly report: BaselineReport | undefined
  readonly failed: boolean
  readonly retry: () => void
} {
  const { baseline } = usePlatform()
  const report = useObservableValue(baseline.baseline)
  const [failed, setFailed] = useState(false)
  const load = useCallback(() => {
    setFailed(false)
    baseline.refresh().catch((error) => {
      console.error('[ormelo:ui] could not work out the rider’s baselines', error)
      setFailed(true)
    })
  }, [baseline])
  useMountEffect(() => {
    if (!report) load()
    return undefined
  })
  return { report, failed: failed && !report, retry: load }
}
