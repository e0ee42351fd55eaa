import { formatShortDate } from '#core/base/day-words.ts'
import { type Day, localDateOf } from '#core/base/days.ts'
import { importSourceName } from '#core/words/import-sources.ts'
import { importedWeightWords } from '#core/words/measures.ts'
import { joinWithAnd } from '#core/words/phrases.ts'
import type { WhyModel } from '../../why/why-model.ts'
import type { FtpReport } from './ftp-question.ts'

/** Explains the offer to take over the numbers of another app. */
export function siteOfferWhy(
  { siteOffer }: FtpReport,
  today: Day,
  weightUnit: 'kg' | 'lb',
): WhyModel | undefined {
  if (!siteOffer) return undefined
  const { source, readAt, ftpWatts, weightKg } = siteOffer
  const app = importSourceName(source)
  const offered = [
    ...(ftpWatts === undefined ? [] : [{ value: `${ftpWatts} W`, name: 'your FTP' }]),
    ...(weightKg === undefined
      ? []
      : [{ value: importedWeightWords(weightKg, weightUnit), name: 'your weight' }]),
  ]
  return {
    title: `Use ${app}’s numbers`,
    saw: {
      head: ['When', 'What Ormelo saw'],
      rows: [
        [
          formatShortDate(localDateOf(readAt), today),
          `${app} has you at ${offered.map(({ value }) => value).join(' and ')}`,
        ],
        ['Here', `Not set yet: ${joinWithAnd(offered.map(({ name }) => name))}`],
      ],
    },
    rule: {
      says: 'Ormelo uses an FTP or a weight from another app only where you haven’t set your own, and asks you once. You stay in control of your numbers.',
    },
    suggests: 'If you accept, Ormelo will use these values for your target power and watts per kilo.',
    learns:
      '“Use” saves the values here, and you can change them at any time. “Not now” keeps things as they are, and Ormelo won’t ask about these values again.',
  }
}
