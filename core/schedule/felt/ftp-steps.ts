import { clamp } from '../../base/statistics.ts'
import { ftpLimits } from '../../contract/records/limits.ts'
import { feltThresholds } from '../adaptation-thresholds.ts'

export interface FtpChange {
  readonly currentWatts: number
  readonly proposedWatts: number
}

/** A small step up, for a rider whose harder rides still feel easy. */
export function higherFtp(currentWatts: number): FtpChange | undefined {
  return changeTo(currentWatts, Math.round(currentWatts * (1 + feltThresholds.ftpStep)))
}

/** The low end of what the rider's efforts say, and never far below the FTP they have. */
export function lowerFtp(currentWatts: number, lowEnd: number | undefined): FtpChange | undefined {
  const lowest = currentWatts * (1 - feltThresholds.ftpCut)
  const proposed = Math.ceil(Math.max(lowEnd ?? lowest, lowest))
  return proposed < currentWatts ? changeTo(currentWatts, proposed) : undefined
}

function changeTo(currentWatts: number, watts: number): FtpChange | undefined {
  const proposedWatts = clamp(watts, ftpLimits.min, ftpLimits.max)
  return proposedWatts === currentWatts ? undefined : { currentWatts, proposedWatts }
}
