import { formatRelativeDay } from '#core/base/day-words.ts'
import { addDays, type Day } from '#core/base/days.ts'
import { keptForDays, roundToFive } from '#core/training/ftp/ftp-proposal.ts'
import { easyWattsWords } from '#core/words/watts.ts'
import { ftpEstimateRule, ftpEstimateTable } from '../../ftp/ftp-estimate.ts'
import type { WhyModel } from '../../why/why-model.ts'
import type { FtpReport } from './ftp-question.ts'
import { percentOf } from './percent-of.ts'

/** Explains an FTP that the rider's hard efforts point to. */
export function proposalWhy(report: FtpReport, today: Day): WhyModel | undefined {
  const { proposal, ftp } = report
  if (!proposal || !ftp) return undefined
  const { low, high, riderSet, currentWatts, proposedWatts } = proposal
  const nowRow = riderSet
    ? ['Now', 'Your FTP', `${currentWatts} W`, 'outside the range']
    : ['Now', 'Your FTP', 'not set yet', '']
  const keep = riderSet ? `Keep ${currentWatts} W` : 'Not now'
  const askAgain = formatRelativeDay(addDays(today, keptForDays), today)
  return {
    title: `Use ${proposedWatts} W as your FTP`,
    saw: ftpEstimateTable(report, nowRow, today),
    rule: {
      ...ftpEstimateRule,
      says: `${ftpEstimateRule.says} Ormelo suggests a change when your FTP lies outside that range or was never set. On a day with a planned test it waits for the result.`,
    },
    suggests: suggestionOf(proposal),
    learns: `“Use” makes your FTP ${proposedWatts} W, and your zones move with it. “${keep}” means no question about your FTP until ${askAgain}, unless your rides show a clear change.`,
    tryIt: {
      about: 'other numbers, the same rule',
      scenarios: [
        {
          if: `If your FTP were ${roundToFive((low + high) / 2)} W`,
          then: 'It would stay as it is, because it lies within the estimated range.',
        },
        {
          if: `If you pressed ${keep} today`,
          then: `Ormelo wouldn’t ask again until ${askAgain}, unless your rides show a clear change.`,
        },
        {
          if: 'If you had a test planned today',
          then: 'Ormelo would wait for its result before suggesting anything.',
        },
      ],
    },
  }
}

function suggestionOf(proposal: NonNullable<FtpReport['proposal']>): string {
  const { riderSet, currentWatts, proposedWatts, change, basis } = proposal
  const effect = riderSet
    ? `Your FTP goes from ${currentWatts} to ${proposedWatts} W, and your target power goes ${change >= 0 ? 'up' : 'down'} by ${percentOf(change)}.`
    : `Your targets will use ${proposedWatts} W. An easy ride would be at ${easyWattsWords(proposedWatts)}.`
  const reason =
    basis === 'low_end'
      ? 'After time off, Ormelo suggests the low end of the range, which makes your first rides back easier.'
      : 'This is the middle of the range.'
  return `${effect} ${reason}`
}
