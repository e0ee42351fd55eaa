import { formatOnDay } from '#core/base/day-words.ts'
import type { Day } from '#core/base/days.ts'
import { rpeWord } from '#core/words/felt.ts'
import { ftpSourceWords } from '#core/words/ftp-range.ts'
import { importSourceName } from '#core/words/import-sources.ts'
import { importedWeightWords } from '#core/words/measures.ts'
import { joinWithAnd } from '#core/words/phrases.ts'
import { easyWattsWords, wattRangeWords } from '#core/words/watts.ts'
import type { FtpQuestionKind, FtpReport } from './ftp-question.ts'
import { percentOf } from './percent-of.ts'

interface FtpQuestionWords {
  readonly say: string
  /** The FTP that a yes sets, when it sets nothing else. */
  readonly useWatts?: number
  readonly use: string
  readonly keep: string
}

/** A question about the rider's FTP with both answers; nothing when the report holds none of its kind. */
export function ftpQuestionWords(
  report: FtpReport,
  kind: FtpQuestionKind,
  today: Day,
  {
    rampDate,
    weightUnit = 'kg',
  }: { readonly rampDate?: Day | undefined; readonly weightUnit?: 'kg' | 'lb' } = {},
): FtpQuestionWords | undefined {
  const { siteOffer, proposal, provisional } = report
  switch (kind) {
    case 'site':
      return siteOffer && siteWords(siteOffer, weightUnit)
    case 'ftp.proposal':
      return proposal && proposalWords(proposal, today)
    case 'ftp.provisional':
      return provisional && provisionalWords(provisional, today, rampDate)
  }
}

function siteWords(
  { source, ftpWatts, weightKg }: NonNullable<FtpReport['siteOffer']>,
  weightUnit: 'kg' | 'lb',
): FtpQuestionWords {
  const app = importSourceName(source)
  const weight = weightKg === undefined ? undefined : importedWeightWords(weightKg, weightUnit)
  const keep = 'Not now'
  if (ftpWatts === undefined) {
    return { say: `${app} has your weight as ${weight}. Use it here?`, use: 'Use it', keep }
  }
  if (weight)
    return { say: `${app} has you at ${ftpWatts} W and ${weight}. Use them here?`, use: 'Use them', keep }
  return { say: `${app} has your FTP as ${ftpWatts} W. Use it here?`, ...settingWatts(ftpWatts), keep }
}

function proposalWords(proposal: NonNullable<FtpReport['proposal']>, today: Day): FtpQuestionWords {
  const { from, low, high, riderSet, currentWatts, proposedWatts, change } = proposal
  const opening = `From ${ftpSourceWords(from, today)}, your FTP looks like ${wattRangeWords(low, high)}`
  const use = settingWatts(proposedWatts)
  if (!riderSet) {
    return {
      say: `${opening}. Use ${proposedWatts} W? Every target uses it: an easy ride at ${easyWattsWords(proposedWatts)}.`,
      ...use,
      keep: 'Not now',
    }
  }
  const direction = change >= 0 ? 'up' : 'down'
  return {
    say: `${opening}; you have ${currentWatts} W. Use ${proposedWatts} W? Every target goes ${direction} about ${percentOf(change)}.`,
    ...use,
    keep: `Keep ${currentWatts} W`,
  }
}

function provisionalWords(
  { direction, proposedWatts, rides, expected }: NonNullable<FtpReport['provisional']>,
  today: Day,
  rampDate: Day | undefined,
): FtpQuestionWords {
  const count = rides.length === 3 ? 'three' : rides.length
  const [felt, change] = direction === 'raise' ? ['easier', 'Raise'] : ['harder', 'Lower']
  const said = joinWithAnd(rides.map(({ rpe }) => rpeWord(rpe)))
  const test = rampDate ? ` The ramp test ${formatOnDay(rampDate, today)} will measure it.` : ''
  return {
    say: `Your ${count} rides this week felt ${felt} than Ormelo expected: you said ${said}, not ${rpeWord(expected)}. ${change} your FTP to ${proposedWatts} W?${test}`,
    ...settingWatts(proposedWatts),
    keep: 'Not now',
  }
}

function settingWatts(watts: number): Pick<FtpQuestionWords, 'use' | 'useWatts'> {
  return { useWatts: watts, use: `Use ${watts} W` }
}
