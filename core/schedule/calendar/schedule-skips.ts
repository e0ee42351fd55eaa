import type { DateSpan, PlanSchedule } from '../../contract/records/calendar-records.ts'
import { scheduleSegments } from '../schedule-layout.ts'

/** The schedule with its last layout stepping over more days. */
export function withSkip(schedule: PlanSchedule, span: DateSpan): PlanSchedule {
  const segments = scheduleSegments(schedule)
  const last = segments.at(-1)!
  const skips = last.skips ?? []
  if (skips.some((skip) => isSameSpan(skip, span))) return schedule
  return { ...schedule, segments: [...segments.slice(0, -1), { ...last, skips: [...skips, span] }] }
}

/** Every layout carries the skips of those before it, so that a span is changed in all of them. */
export function replaceSkip(schedule: PlanSchedule, span: DateSpan, by: DateSpan | undefined): PlanSchedule {
  const hasSpan = schedule.segments?.some(({ skips }) => skips?.some((skip) => isSameSpan(skip, span)))
  if (!hasSpan || (by && isSameSpan(span, by))) return schedule
  const segments = scheduleSegments(schedule).map(({ skips = [], ...segment }) => {
    const kept = skips.flatMap((skip) => (isSameSpan(skip, span) ? (by ?? []) : skip))
    return kept.length ? { ...segment, skips: kept } : segment
  })
  return { ...schedule, segments }
}

function isSameSpan(a: DateSpan, b: DateSpan): boolean {
  return a.from === b.from && a.to === b.to
}
