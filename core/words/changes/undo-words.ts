import { formatOnDay, weekdayName } from '../../base/day-words.ts'
import type { Day } from '../../base/days.ts'
import { present } from '../../base/present.ts'
import type { ScheduledWorkout } from '../../contract/records/calendar-records.ts'
import type { PlanChange } from '../../contract/records/goal-records.ts'
import type { TakenDay, UndoResult } from '../../contract/records/schedule-views.ts'
import { ridePhrase } from '../activities.ts'
import { countWord } from '../numbers.ts'
import { dayOwnFirst, minutesOf } from './change-facts.ts'
import { changeKindWords, shownKind } from './change-kinds.ts'
import { newMinutes } from './change-words.ts'

export type UndoRefusal = Extract<UndoResult, { ok: false }>['why']

export interface UndoneHow {
  /** The rider also took back that such changes are made without asking. */
  readonly askFirst?: boolean
  /** They put the ride on another day than it came from. */
  readonly toDate?: Day | undefined
}

export function changeUndoneWords(change: PlanChange, today: Day, how: UndoneHow = {}): string {
  return undoneSentence(change, today, how, backAsItWas(change, today))
}

function undoneSentence(
  change: PlanChange,
  today: Day,
  { askFirst, toDate }: UndoneHow,
  back: string,
): string {
  const { date, after } = change
  const words = toDate
    ? `${dayOwnFirst(after.date ?? date, today)} ride is ${formatOnDay(toDate, today)} now`
    : back
  const { askBefore } = changeKindWords[shownKind(change)]
  return askFirst ? `${words}, and Ormelo will ask before ${askBefore} again.` : `${words}.`
}

function backAsItWas(change: PlanChange, today: Day): string {
  if (change.kind === 'range') {
    const { ftpBefore } = change
    return `Your FTP is back to ${ftpBefore === undefined ? 'what it was' : `${ftpBefore} W`}`
  }
  const minutes = minutesOf(change.before)
  // a missed ride leaves the day to the one whose place it took
  const { date = change.date } = change.before
  const ride = `${dayOwnFirst(date < today ? change.date : date, today)} ride is back`
  return minutes !== undefined && minutes !== minutesOf(change.after)
    ? `${ride} to ${minutes} minutes`
    : `${ride} as planned`
}

export function undoFailedWords(change: PlanChange, today: Day): string {
  if (change.kind === 'range' && change.ftpAfter !== undefined) {
    return `Couldn’t undo that. Your FTP is still ${change.ftpAfter} W.`
  }
  const ride = `${dayOwnFirst(change.date, today)} ride`
  const minutes = newMinutes(change)
  return minutes === undefined
    ? `Couldn’t undo that. ${ride} hasn’t changed back.`
    : `Couldn’t undo that. ${ride} is still ${minutes} minutes.`
}

/** Why one change can't be undone from Today. A day that was taken is a question of its own. */
export function undoBlockedWords(
  why: Exclude<UndoRefusal, 'day_taken'>,
  change: PlanChange,
  today: Day,
): string {
  return why === 'gone' && change.scheduledId
    ? 'That ride is no longer on your calendar.'
    : undoRefusalWords(why, today, change)
}

const refusals: Readonly<Record<UndoRefusal, string>> = {
  ridden: 'Ridden, so it can’t be undone.',
  passed: 'Its day has passed, so it can’t be undone.',
  superseded: 'The plan was changed again since, so this can’t be undone.',
  gone: 'That ride is no longer on your plan.',
  day_taken: 'Nothing changed: a day those rides would go back to has another ride now.',
}

/** Why a change, or without one a group of them, can't be undone from where changes are listed. */
export function undoRefusalWords(why: UndoRefusal, today: Day, change?: PlanChange): string {
  if (change && !change.scheduledId && why === 'gone') return refusals.superseded
  if (!change || why !== 'superseded') return refusals[why]
  if (change.kind === 'range') return 'Your FTP has changed again since, so this can’t be undone.'
  return change.scheduledId
    ? `${dayOwnFirst(change.date, today)} ride was changed again since, so Undo can’t put it back.`
    : refusals.superseded
}

/** The same, where the change stands in a list. */
export function undoDoneWords(
  { change, day }: { readonly change: PlanChange; readonly day: Day },
  today: Day,
  how: UndoneHow = {},
): string {
  const back =
    change.kind === 'range'
      ? backAsItWas(change, today)
      : `${dayOwnFirst(change.before.date ?? day, today)} ride is back as it was`
  return undoneSentence(change, today, how, back)
}

/** Why none of a group of changes was taken back. */
export function groupRefusalWords(refused: Extract<UndoResult, { ok: false }>, today: Day): string {
  return refused.why === 'day_taken' && refused.isOff
    ? 'Nothing changed: a day those rides would go back to is a day off now.'
    : undoRefusalWords(refused.why, today)
}

export function groupUndoWords(undone: number, total: number): string {
  if (undone === 0) return 'Nothing changed: those rides were ridden or their days have passed.'
  if (undone >= total) {
    return total === 2 ? 'Both rides are back as they were.' : `All ${total} rides are back as they were.`
  }
  const rest = `of the ${countWord(total)} rides`
  return undone === 1 ? `One ${rest} is back as it was.` : `${undone} ${rest} are back as they were.`
}

/** Asked when the day from which a ride was moved has another one by now, or is off. */
export function dayTakenQuestion(change: PlanChange, { isOff }: TakenDay, row?: ScheduledWorkout): string {
  const { zoneId = row?.zoneId, test } = change.after
  const question = `Where should the ${ridePhrase(present({ activity: 'cycling', zoneId, test }))} go?`
  const { date } = change.before
  return date ? `${weekdayName(date)} ${isOff ? 'is a day off' : 'has a ride'} now. ${question}` : question
}
