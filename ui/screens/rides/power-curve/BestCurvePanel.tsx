import { useState } from 'react'
import { dayMs, instantOf } from '#core/base/days.ts'
import type { EntityId } from '#core/base/ids.ts'
import type { RideCurves } from '#core/contract/records/ride-records.ts'
import { useClock } from '../../../kit/hooks/use-clock.tsx'
import { FailedNotice } from '../../../kit/operations/FailedNotice.tsx'
import { useOperations } from '../../../kit/operations/use-operations.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import { type CurveWindow, PowerCurve } from './PowerCurve.tsx'

const failure = 'Couldn’t load your best'
const bestLabels = { sixWeeks: 'Best, last 6 weeks', allTime: 'Best, all time' } as const
const recentDays = 42

/** A ride's power curve, against the rider's best from other rides. */
export function BestCurvePanel({
  rideId,
  curves,
}: {
  readonly rideId: EntityId
  readonly curves: RideCurves
}) {
  const { rides } = usePlatform()
  const clock = useClock()
  const { run, errorOf } = useOperations()
  const [window, setWindow] = useState<CurveWindow>('ride')
  const [bests, setBests] = useState<Readonly<Partial<Record<CurveWindow, RideCurves>>>>({})

  async function choose(next: CurveWindow): Promise<void> {
    setWindow(next)
    if (next === 'ride' || bests[next]) return
    const from = next === 'sixWeeks' ? { from: instantOf(clock.now() - recentDays * dayMs) } : {}
    const result = await run({ key: 'curve', operation: 'bestCurve', failure, rideId }, () =>
      rides.bestCurve({ ...from, exceptRideId: rideId }),
    )
    if (result.ok) setBests((known) => ({ ...known, [next]: result.value }))
  }

  return (
    <>
      <PowerCurve
        ride={curves}
        best={bests[window]}
        bestLabel={window === 'ride' ? undefined : bestLabels[window]}
        window={window}
        onWindow={choose}
      />
      <FailedNotice failure={failure} error={errorOf('curve')} />
    </>
  )
}
