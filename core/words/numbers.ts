export const minusSign = '−'

const numberWords = [
  'zero',
  'one',
  'two',
  'three',
  'four',
  'five',
  'six',
  'seven',
  'eight',
  'nine',
  'ten',
  'eleven',
  'twelve',
  'thirteen',
  'fourteen',
  'fifteen',
  'sixteen',
  'seventeen',
  'eighteen',
  'nineteen',
  'twenty',
] as const

/** Whole numbers to twenty in words, all others as digits. */
export function numberWord(value: number): string {
  return numberWords[value] ?? String(value)
}

/** As `numberWord`, but to twelve only. */
export function countWord(count: number): string {
  return count <= 12 ? numberWord(count) : String(count)
}

/** `one day`, `nine days` */
export function countInWords(count: number, one: string, many: string): string {
  return `${numberWord(count)} ${count === 1 ? one : many}`
}

/** `1 ride`, `2 rides`; with `formatCount` for the number `2,000 rides` */
export function countNoun(
  count: number,
  one: string,
  many: string,
  formatNumber: (count: number) => string = String,
): string {
  return `${formatNumber(count)} ${count === 1 ? one : many}`
}

/** Grouped by thousands: `2,000` */
export function formatCount(count: number): string {
  return count.toLocaleString('en-US')
}
