import { formatOnDay, formatRelativeDay } from '../base/day-words.ts'
import { type Day, daysBetween } from '../base/days.ts'
import type { BaselineReport } from '../training/baselines/baseline-report.ts'
import type { FtpEffort } from '../training/ftp/ftp-efforts.ts'
import { daysOffThatCount, effortWindowDays } from '../training/ftp/history-estimate.ts'
import { wattRangeWords } from './watts.ts'

/** How the rider's FTP range came about; nothing without hard efforts. */
export function ftpRangeWords(
  { ftp, efforts }: Pick<BaselineReport, 'ftp' | 'efforts'>,
  today: Day,
): string | undefined {
  if (!ftp || efforts.length === 0) return undefined
  const { history, now, daysOff } = ftp
  const { efforts: counted } = countedEffortsWords(history, today)
  const { reason } = leftOutWords(history, efforts)
  const lead = `Your hard ${counted}`
  const range = wattRangeWords(history.low, history.high)
  return daysOff > daysOffThatCount
    ? `${lead} set your FTP range at ${range}; efforts before that are left out, because ${reason}. You’ve had time off since, so it is about ${wattRangeWords(now.low, now.high)} now.`
    : `${lead} set your FTP range: ${range}. Efforts before that are left out, because ${reason}.`
}

/** Why earlier efforts are left out; `caption` for a drawing of them. */
export function leftOutWords(
  { from }: Pick<NonNullable<BaselineReport['ftp']>['history'], 'from'>,
  efforts: readonly FtpEffort[],
): { readonly reason: string; readonly caption: string } {
  const isSinceTest = efforts.some(({ method, localDate }) => method === 'ramp_test' && localDate === from)
  return isSinceTest
    ? { reason: 'a ramp test says what you can do now', caption: 'Before your ramp test' }
    : { reason: 'fitness fades', caption: 'Too old to count' }
}

/** Which efforts the range rests on; `caption` for a drawing of them. */
export function countedEffortsWords(
  { from, newest }: Pick<NonNullable<BaselineReport['ftp']>['history'], 'from' | 'newest'>,
  today: Day,
): { readonly efforts: string; readonly caption: string } {
  const last = newest.localDate
  if (daysBetween(from, last) >= effortWindowDays) {
    const efforts = `efforts in the six weeks up to ${formatRelativeDay(last, today)}`
    return { efforts, caption: 'Only the six weeks up to your newest hard effort count' }
  }
  // a ramp test counts alone until the next effort, as does the first one after a break
  const efforts =
    from === last ? `effort ${formatOnDay(last, today)}` : `efforts since ${formatRelativeDay(from, today)}`
  return { efforts, caption: `Only your hard ${efforts} ${from === last ? 'counts' : 'count'}` }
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
