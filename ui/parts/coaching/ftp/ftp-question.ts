import type { BaselineReport } from '#core/training/baselines/baseline-report.ts'

/** Another app's numbers, an FTP out of the range that rides show, or one that the first rides contradict. */
export type FtpQuestionKind = 'site' | 'ftp.proposal' | 'ftp.provisional'
export type FtpReport = Pick<BaselineReport, 'ftp' | 'efforts' | 'siteOffer' | 'proposal' | 'provisional'>

/** Which question about the rider's FTP comes first, if any. */
export function ftpQuestionKind(report: FtpReport): FtpQuestionKind | undefined {
  if (report.siteOffer) return 'site'
  if (report.proposal) return 'ftp.proposal'
  return report.provisional && 'ftp.provisional'
}

/** Says above a planned ride that a question below may change its targets. */
export function ftpQuestionLead(report: FtpReport, kind: FtpQuestionKind): string | undefined {
  const line = leadOf(report, kind)
  return line && `${line} Answer below before you ride.`
}

function leadOf({ siteOffer, proposal, provisional }: FtpReport, kind: FtpQuestionKind): string | undefined {
  switch (kind) {
    case 'site':
      // a weight changes no target
      return siteOffer?.ftpWatts === undefined
        ? undefined
        : 'Another app has different numbers for you, which would change today’s targets.'
    case 'ftp.proposal':
      if (!proposal) return undefined
      return proposal.proposedWatts > proposal.currentWatts
        ? 'Your FTP may have gone up, which would raise today’s targets.'
        : 'Your FTP may have gone down, which would lower today’s targets.'
    case 'ftp.provisional':
      if (!provisional) return undefined
      return provisional.direction === 'raise'
        ? 'Your FTP may be higher, which would raise today’s targets.'
        : 'Your FTP may be lower, which would lower today’s targets.'
  }
}
