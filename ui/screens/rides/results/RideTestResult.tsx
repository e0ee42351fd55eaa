import type { Ride } from '#core/contract/records/ride-records.ts'
import { FtpTestResult } from './FtpTestResult.tsx'
import { HeartTestResult } from './HeartTestResult.tsx'

/** What a test ride found; nothing for other rides. */
export function RideTestResult({ ride }: { readonly ride: Ride }) {
  const { id, startedAt, test, ftpWatts, metrics } = ride
  if (test?.kind === 'ramp') {
    return (
      <FtpTestResult
        rideId={id}
        startedAt={startedAt}
        result={test.result}
        hasPower={metrics.weightedPowerWatts > 0}
        riddenAtWatts={ftpWatts}
      />
    )
  }
  if (!test?.result) return null
  return <HeartTestResult rideId={id} startedAt={startedAt} result={test.result} />
}
