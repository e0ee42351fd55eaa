import { wattsOfPct } from '../training/workouts/workout-targets.ts'

const number = String.raw`(?<![\d.,])(\d{2,3})`
const ftp = String.raw`(?:your |my |the )?FTP\b`
const otherMeanings = [
  `of (?!${ftp})`,
  '(?:your )?max',
  'heart',
  String.raw`(?:LT|M)?HR(?:max|R)?\b`,
  String.raw`(?:done|there|left|completed?|more|less|higher|lower|harder|easier|grade|gradient|incline|slope)\b`,
]
/** A percentage that is followed by none of these is one of FTP. */
const ofFtp = `(?! ?(?:${otherMeanings.join('|')}))(?: ?(?:of )?${ftp})?`
const joiner = String.raw`(-|–|to|(?<=\bbetween \d{2,3} )and)`
const range = new RegExp(String.raw`${number} ?${joiner} ?(\d{2,3}) ?%${ofFtp}`, 'gi')
const single = new RegExp(`${number} ?%${ofFtp}`, 'gi')

/** A workout's text with its percentages of FTP as watts; those of anything else stay. */
export function pctTextToWatts(text: string, ftpWatts: number | undefined): string {
  if (ftpWatts === undefined || !(ftpWatts > 0)) return text
  const watts = (pct: string) => wattsOfPct(Number(pct), ftpWatts)
  return text
    .replace(range, (_, low: string, joined: string, high: string) => {
      return `${watts(low)} ${joined === 'and' ? joined : 'to'} ${watts(high)} W`
    })
    .replace(single, (_, pct: string) => `${watts(pct)} W`)
}
