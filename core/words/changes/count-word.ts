import { numberWord } from '../numbers.ts'

/** The history of changes spells numbers to twelve only. */
export function countWord(count: number): string {
  return count <= 12 ? numberWord(count) : String(count)
}
