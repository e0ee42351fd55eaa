import { numberWord } from '../numbers.ts'

/** `one day off`, `nine days off` */
export function daysOffWords(days: number): string {
  return `${numberWord(days)} ${days === 1 ? 'day' : 'days'} off`
}
