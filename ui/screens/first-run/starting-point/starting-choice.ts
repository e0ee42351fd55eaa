import type { OnboardingState } from '#core/contract/records/athlete-records.ts'
import type { NewRiderAnswers, StartingFtpRange } from '#core/training/ftp/starting-ftp.ts'
import type { FoundFtp } from '#core/training/ftp/trainerroad-ftp.ts'
import type { StartingPointInput } from '#platform/rider/starting-point.ts'
import type { RampTestDay } from './RampTestOffer.tsx'

export type Door = NonNullable<OnboardingState['door']>

/** What the rider settled behind a door. */
export interface StartingChoice {
  readonly point: StartingPointInput & { readonly door: Door }
  readonly rampTest: RampTestDay | undefined
  readonly newRider?: NewRiderAnswers
}

/** What a door is given to hand its choice on. */
export interface DoorProps {
  readonly onDone: (choice: StartingChoice) => void
  readonly onBack: () => void
  readonly onChangeGoal: () => void
  readonly saving: boolean
  readonly error: string | undefined
}

export function rangeStart({
  setFrom,
  low,
  high,
  method,
}: StartingFtpRange): Omit<StartingPointInput, 'source'> {
  return { setFrom, low, high, method }
}

export function foundStart(read: FoundFtp): StartingChoice['point'] {
  const { source, setFrom, range, rides, ftpSetOn } = read
  return {
    setFrom,
    low: range.low,
    high: range.high,
    source: source === 'trainerroad' ? 'provider' : 'history',
    method: 'rides.v1',
    ...(source === 'trainerroad' && ftpSetOn ? { measuredAt: ftpSetOn } : {}),
    ...(rides > 0 ? { evidenceCount: rides } : {}),
    door: 'rides',
  }
}
