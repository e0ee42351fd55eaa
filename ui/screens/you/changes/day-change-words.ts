import { shortWeekdayNames, weekdayNames } from '#core/base/day-words.ts'
import { groupBy } from '#core/base/group-by.ts'
import { formatMinutes } from '#core/words/durations.ts'
import { weekdayListWords } from '#core/words/weekdays.ts'
import type { ChangedDay, DayValue } from '#platform/rider/changes/change-record.ts'
import type { ChangeLogEntry } from './change-log-entry.ts'

type Words = Pick<ChangeLogEntry, 'what' | 'you'>

/** What changed of the usual week in one sitting. */
export function describeDayChanges(days: readonly ChangedDay[]): Words | undefined {
  const [first, ...others] = days
  if (!first) return undefined
  if (others.length === 0) return describeDayChange(first)
  if (days.every(({ from }) => from === 'unset')) {
    return { what: ['Schedule set: ', { bold: ridingDaysWords(days) }, '.'], you: 'You set it' }
  }
  const changes = days.map(({ weekday, to }) => `${shortWeekdayNames[weekday]} ${dayValueWords(to)}`)
  return { what: ['Schedule changed: ', { bold: changes.join(', ') }, '.'], you: 'You changed it' }
}

function describeDayChange({ weekday, from, to }: ChangedDay): Words | undefined {
  const name = weekdayNames[weekday]
  if (!name) return undefined
  if (to === 'unset')
    return { what: [`${name} cleared. It was ${dayValueWords(from)}.`], you: 'You cleared it' }
  const what = [`${name} set to `, { bold: dayValueWords(to) }]
  return from === 'unset'
    ? { what: [...what, '.'], you: 'You set it' }
    : { what: [...what, `, from ${dayValueWords(from)}.`], you: 'You changed it' }
}

function dayValueWords(value: DayValue): string {
  if (typeof value === 'number') return formatMinutes(value)
  return { off: 'Off', unset: 'not set', ride: 'a riding day' }[value]
}

/** `Mon and Wed 60 min, Sat 2 h` */
function ridingDaysWords(days: readonly ChangedDay[]): string {
  const riding = days.filter(({ to }) => to !== 'off' && to !== 'unset')
  const groups = [...groupBy(riding, ({ to }) => dayValueWords(to))]
  const words = groups.map(
    ([value, same]) => `${weekdayListWords(same.map(({ weekday }) => weekday))} ${value}`,
  )
  return words.join(', ') || 'no riding days'
}
