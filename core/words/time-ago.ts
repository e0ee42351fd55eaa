import { dayMs, type Instant } from '../base/days.ts'
import { countNoun } from './numbers.ts'

const minuteMs = 60_000
const hourMs = 60 * minuteMs

/** `just now`, `5 min ago`, `3 h ago`, `2 days ago` */
export function formatTimeAgo(moment: Instant, now: number): string {
  const passed = now - Date.parse(moment)
  if (passed < minuteMs) return 'just now'
  if (passed < hourMs) return `${Math.floor(passed / minuteMs)} min ago`
  if (passed < dayMs) return `${Math.floor(passed / hourMs)} h ago`
  return `${countNoun(Math.floor(passed / dayMs), 'day', 'days')} ago`
}
