import { shortWeekdayNames } from '../base/day-words.ts'
import { joinWithAnd } from './phrases.ts'

/** `Mon, Wed and Sat` */
export function weekdayListWords(weekdays: readonly number[]): string {
  return joinWithAnd(
    weekdays.toSorted((a, b) => a - b).flatMap((weekday) => shortWeekdayNames[weekday] ?? []),
  )
}
