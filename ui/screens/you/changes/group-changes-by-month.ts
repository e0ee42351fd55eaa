import { formatMonthYear } from '#core/base/day-words.ts'
import type { ChangeLogEntry } from './change-log-entry.ts'

interface MonthOfChanges {
  readonly month: string
  readonly changes: readonly ChangeLogEntry[]
}

/** In the order of the changes. */
export function groupChangesByMonth(entries: readonly ChangeLogEntry[]): MonthOfChanges[] {
  const groups: { readonly month: string; readonly changes: ChangeLogEntry[] }[] = []
  for (const entry of entries) {
    const month = formatMonthYear(entry.date)
    const last = groups.at(-1)
    if (last?.month === month) last.changes.push(entry)
    else groups.push({ month, changes: [entry] })
  }
  return groups
}
