import { formatOnDay } from '#core/base/day-words.ts'
import type { Day } from '#core/base/days.ts'
import type { BaselineReport } from '#core/training/baselines/baseline-report.ts'
import type { FtpEffort } from '#core/training/ftp/ftp-efforts.ts'
import { daysOffThatCount } from '#core/training/ftp/history-estimate.ts'

const ftpMethodWords: Readonly<Record<FtpEffort['method'], string>> = {
  twenty_minutes: 'your best 20 minutes',
  hour: 'your best hour',
  ramp_test: 'your ramp test',
}

/** What the rider's rides say about their FTP; without `ftpWatts` they have set none. */
export function ftpFromRidesWords(
  { ftp }: Pick<BaselineReport, 'ftp'>,
  today: Day,
  ftpWatts: number | undefined,
): string {
  if (!ftp) {
    return 'Ormelo can’t tell your FTP from your rides yet. You’ll know after a hard 20 minutes or the ramp test.'
  }
  const { history, now, daysOff } = ftp
  if (daysOff > daysOffThatCount) {
    const { method, localDate } = history.newest
    const set = ftpWatts === undefined ? '' : `Your FTP is set at ${ftpWatts} W. `
    return `${set}Going by your rides, you’re between ${now.low} and ${now.high} W now: ${ftpMethodWords[method]} was ${formatOnDay(localDate, today)}, and you’ve had time off since.`
  }
  const { method, localDate } = history.best
  const others = history.evidenceCount - 1
  const close =
    others > 0 ? `, and ${others === 1 ? 'one more ride' : `${others} more rides`} close to it` : ''
  return `From ${ftpMethodWords[method]} ${formatOnDay(localDate, today)}${close}.`
}
