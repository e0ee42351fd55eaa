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

/** `1 ride`, `2 rides` */
export function countNoun(count: number, one: string, many: string): string {
  return `${count} ${count === 1 ? one : many}`
}

/** Grouped by thousands: `2,000` */
export function formatCount(count: number): string {
  return count.toLocaleString('en-US')
}
