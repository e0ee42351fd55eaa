import { formatOnDay, formatRelativeDay } from '../base/day-words.ts'
import type { Day } from '../base/days.ts'
import type { BaselineReport } from '../training/baselines/baseline-report.ts'
import type { FtpEffort } from '../training/ftp/ftp-efforts.ts'
import { wattRangeWords } from './watts.ts'

/** Days without riding after which the range is lower than the efforts alone say. */
export const daysOffThatCount = 7

/** How the rider's FTP range came about; nothing without hard efforts. */
export function ftpRangeWords(
  { ftp, efforts }: Pick<BaselineReport, 'ftp' | 'efforts'>,
  today: Day,
): string | undefined {
  if (!ftp || efforts.length === 0) return undefined
  const { history, now, daysOff } = ftp
  const lead = `Your hard efforts in the six weeks up to ${formatRelativeDay(history.newest.localDate, today)}`
  const range = wattRangeWords(history.low, history.high)
  return daysOff > daysOffThatCount
    ? `${lead} set your FTP range at ${range}; efforts before that are left out, because fitness fades. You have been off the bike since, so it is about ${wattRangeWords(now.low, now.high)} now.`
    : `${lead} set your FTP range: ${range}. Efforts before that are left out, because fitness fades.`
}

const effortSources: Readonly<Record<FtpEffort['method'], string>> = {
  twenty_minutes: 'your 20 minutes',
  hour: 'your hour',
  ramp_test: 'the ramp test',
}

/** `your 20 minutes on Friday` */
export function ftpSourceWords(
  { method, localDate }: Pick<FtpEffort, 'method' | 'localDate'>,
  today: Day,
): string {
  return `${effortSources[method]} ${formatOnDay(localDate, today)}`
}
