import { dayMs, type Instant } from '../../base/days.ts'
import type { LocalAppRide, TrainerRoadMember } from '../../contract/records/local-app-records.ts'
import { estimateFtpFromRides } from './ftp-from-rides.ts'
import { typedFtpRange, widenFtpRange } from './starting-ftp.ts'

export interface FoundFtp {
  readonly state: 'found'
  readonly source: 'trainerroad' | 'zwift'
  readonly setFrom: number
  readonly range: { readonly low: number; readonly high: number; readonly value: number }
  /** How many rides are behind the range. */
  readonly rides: number
  /** When TrainerRoad set its FTP. */
  readonly ftpSetOn?: Instant
  /** A ramp test was ridden in the day before that. */
  readonly rampTestThatDay?: true
}

type TrainerRoadFtpState = FoundFtp | typeof tooFewRides

/** The FTP that TrainerRoad has of the rider, else the one that the rides there speak of. */
export function estimateTrainerRoadFtp(
  { ftp, ftpSetAt }: TrainerRoadMember,
  rides: readonly LocalAppRide[],
  nowMs: number,
): TrainerRoadFtpState {
  const ofRides = estimateFtpFromRides(rides, nowMs)
  if (ftp === undefined) return ofRides ? foundFtp('trainerroad', ofRides) : tooFewRides
  const range = ofRides ? widenFtpRange(ofRides, ftp) : { ...typedFtpRange(ftp), rides: 0 }
  return {
    ...foundFtp('trainerroad', range),
    ...(ftpSetAt ? { ftpSetOn: ftpSetAt } : {}),
    ...(ftpSetAt && rides.some((ride) => isTestBefore(ride, ftpSetAt)) ? { rampTestThatDay: true } : {}),
  }
}

export const tooFewRides = { state: 'none', why: 'too_few' } as const

export function foundFtp(
  source: FoundFtp['source'],
  { setFrom, low, high, value, rides }: FoundFtp['range'] & Pick<FoundFtp, 'setFrom' | 'rides'>,
): FoundFtp {
  return { state: 'found', source, setFrom, range: { low, high, value }, rides }
}

function isTestBefore({ rampTest, startedAt }: LocalAppRide, ftpSetAt: Instant): boolean {
  const before = Date.parse(ftpSetAt) - Date.parse(startedAt)
  return rampTest === true && before >= 0 && before <= dayMs
}
