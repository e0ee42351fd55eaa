import { unbrokenDuration } from '#core/words/durations.ts'
import { joinFacts } from '#core/words/phrases.ts'
import { movedFromDay } from '#core/words/planned-rides.ts'
import { cutShortWords } from '#core/words/rides.ts'
import type { EntryMark, LaneEntry, OpenEntry, RiddenEntry } from './week-day.ts'

/** `1 h 15 · Endurance · Load 62` */
export function entryFacts(entry: LaneEntry): string {
  const label = entry.title ? undefined : entry.zoneLabel
  if (entry.kind === 'ridden') {
    const { durationSeconds, load } = entry.ride.metrics
    return joinFacts(unbrokenDuration(durationSeconds), label, load > 0 && `Load ${Math.round(load)}`)
  }
  const { durationSeconds, load } = entry.row
  return joinFacts(
    durationSeconds !== undefined && unbrokenDuration(durationSeconds),
    label,
    entry.kind === 'skipped' && 'not counted in the week',
    entry.kind === 'planned' && load !== undefined && `Load ${load}`,
  )
}

/** What else there is to say of an entry, each with its icon. */
export function entryMarks(entry: LaneEntry): EntryMark[] {
  return entry.kind === 'ridden' ? riddenMarks(entry) : openMarks(entry)
}

/** Why a planned ride will not be ridden. */
export function goneMark(entry: LaneEntry): EntryMark | undefined {
  if (entry.kind === 'ridden' || entry.kind === 'planned') return undefined
  const { stopped, kind, change } = entry
  if (stopped) return { icon: 'lock', word: stopped }
  if (kind === 'rodeOther') return { icon: 'other', word: 'You rode something else' }
  if (kind === 'missed') return { icon: 'missed', word: 'Missed' }
  return change?.word === 'Dropped' ? change : { icon: 'skip', word: 'Skipped' }
}

/** What became of a day on which nothing was ridden and nothing is to come. */
export function dayStateMark(entries: readonly LaneEntry[]): EntryMark | undefined {
  if (entries.some(({ kind }) => kind === 'ridden' || kind === 'planned')) return undefined
  const [gone] = entries.flatMap((entry) => goneMark(entry) ?? [])
  return gone
}

function riddenMarks(entry: RiddenEntry): EntryMark[] {
  const { source, offPlan, cutShort, planned, change } = entry
  const marks: EntryMark[] = []
  if (source) marks.push({ icon: 'from', word: `From ${source}` })
  else if (offPlan) marks.push({ icon: 'offPlan', word: 'Not on the plan' })
  else if (!cutShort) marks.push({ icon: 'check', word: planned ? 'Done' : 'Ridden' })
  if (cutShort) marks.push({ icon: 'check', word: cutShortWords(entry.ride) })
  if (change) marks.push(change)
  return marks
}

function openMarks(entry: OpenEntry): EntryMark[] {
  const { movedFrom, change, row } = entry
  const gone = goneMark(entry)
  return [
    ...(gone ? [gone] : []),
    ...(movedFrom
      ? [{ icon: 'moved', word: `Moved from ${movedFromDay(movedFrom, row.date)}` } as const]
      : []),
    ...(change && change.word !== gone?.word ? [change] : []),
  ]
}
