const number = String.raw`(?<![\d.,])(\d{2,3})`
const ofHeartRate = '(?! ?(?:(?:of )?(?:your )?max|(?:of )?heart))'
const ofFtp = '(?: (?:of (?:your )?)?FTP)?'
const range = new RegExp(String.raw`${number} ?(?:-|–|to) ?(\d{2,3}) ?%${ofHeartRate}${ofFtp}`, 'g')
const single = new RegExp(`${number} ?%${ofHeartRate}${ofFtp}`, 'g')

/** A workout's text with its percentages of FTP as watts; those of a heart rate stay. */
export function pctTextToWatts(text: string, ftpWatts: number | undefined): string {
  if (ftpWatts === undefined || !(ftpWatts > 0)) return text
  const watts = (pct: string) => Math.round((Number(pct) * ftpWatts) / 100)
  return text
    .replace(range, (_, low: string, high: string) => `${watts(low)} to ${watts(high)} W`)
    .replace(single, (_, pct: string) => `${watts(pct)} W`)
}
