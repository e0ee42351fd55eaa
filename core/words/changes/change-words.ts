import { formatRelativeDay, weekdayName } from '../../base/day-words.ts'
import type { Day } from '../../base/days.ts'
import type { OccasionChange, PlanChange } from '../../contract/records/goal-records.ts'
import { ruleByCode } from '../../schedule/rules.ts'
import { dayOwn, dayOwnFirst, kindWord, minutesOf } from './change-facts.ts'
import { changeKindWords, type ShownKind, shownKind } from './change-kinds.ts'

type ChangeText = (change: PlanChange, today: Day) => string

const shortWords: Readonly<Record<ShownKind, ChangeText>> = {
  shorter: ({ after }) => {
    const minutes = minutesOf(after)
    return minutes === undefined ? 'Shortened to fit your day.' : `Shortened to ${minutes} minutes.`
  },
  easier: ({ before, after }) => {
    if (after.targetScale !== undefined) {
      return `Easier: ${Math.round(after.targetScale * 100)}% of its target power.`
    }
    const [was, now] = [kindWord(before), kindWord(after)]
    if (!was || !now || was === now) return 'Made easier.'
    return `Easier: ${now} in place of ${before.test ? `the ${was}` : was}.`
  },
  harder: () => 'Harder: more time at the same power.',
  swapped: ({ rule }) =>
    rule === 'swap.strap' ? 'Set by power instead of heart rate.' : 'Swapped for a similar ride.',
  moved: ({ before, date }) => `Moved here from ${weekdayName(before.date ?? date)}.`,
  range: ({ ftpAfter }) => (ftpAfter === undefined ? 'Your FTP changed.' : `Your FTP is ${ftpAfter} W now.`),
  other: (change, today) => {
    const minutes = newMinutes(change)
    const ride = `${dayOwnFirst(change.date, today)} ride`
    if (ruleByCode(change.rule)?.does === 'test') return `${ride} is a ramp test now.`
    return minutes === undefined ? `${ride} changed.` : `${ride} is ${minutes} minutes now.`
  },
}

const sentences: Readonly<Record<ShownKind, ChangeText>> = {
  shorter: ({ after, date }, today) => {
    const minutes = minutesOf(after)
    const end = minutes === undefined ? 'to fit your day' : `to ${minutes} minutes`
    return `Ormelo shortened ${dayOwn(date, today)} ride ${end}.`
  },
  easier: ({ date }, today) => `Ormelo made ${dayOwn(date, today)} ride easier.`,
  harder: ({ date }, today) => `Ormelo made ${dayOwn(date, today)} ride harder: more time at the same power.`,
  swapped: ({ rule, date }, today) =>
    rule === 'swap.strap'
      ? `Ormelo set ${dayOwn(date, today)} ride by power instead of heart rate.`
      : `Ormelo swapped ${dayOwn(date, today)} ride for a similar one.`,
  moved: ({ after, before, date }, today) => {
    const ride = `Ormelo moved ${dayOwn(before.date ?? date, today)} ride`
    return after.date ? `${ride} to ${formatRelativeDay(after.date, today)}.` : `${ride}.`
  },
  range: ({ ftpAfter }) =>
    ftpAfter === undefined ? 'Ormelo changed your FTP.' : `Ormelo changed your FTP to ${ftpAfter} W.`,
  other: ({ date }, today) => `Ormelo changed ${dayOwn(date, today)} ride.`,
}

/** What became of a ride, beside it. */
export function changeWords(change: PlanChange, today: Day): string {
  return shortWords[shownKind(change)](change, today)
}

/** What Ormelo did, where the ride itself is not in sight. */
export function madeChangeSentence(change: PlanChange, today: Day): string {
  return sentences[shownKind(change)](change, today)
}

/** Of a change that the rider has just agreed to. */
export function yesWords(change: PlanChange, today: Day): string {
  const minutes = change.kind === 'range' ? undefined : newMinutes(change)
  return minutes === undefined
    ? changeWords(change, today)
    : `${dayOwnFirst(change.date, today)} ride is ${minutes} minutes.`
}

/** Of a change that is made without asking from now on. */
export function alwaysWords(change: PlanChange, today: Day): string {
  const { always } = changeKindWords[shownKind(change)]
  return `${changeWords(change, today).replace(/\.$/, '')}, and Ormelo will ${always} from now on.`
}

export function notNowWords(
  change: OccasionChange | undefined,
  today: Day,
  plannedMinutes?: number | undefined,
): string {
  if (!change) return 'Nothing changes.'
  if (change.op.op === 'ftp') return `Your FTP stays ${change.op.fromWatts} W.`
  const length = plannedMinutes === undefined ? 'as planned' : `${plannedMinutes} minutes`
  return `${dayOwnFirst(change.date, today)} ride stays ${length}.`
}

export interface SaidThere {
  readonly answer: string
  /** The platform of the device on which the rider answered. */
  readonly on: string
}

const devicePlaces: Readonly<Partial<Record<string, string>>> = {
  ios: 'on your iPhone or iPad',
  android: 'on your Android phone or tablet',
  macos: 'on your Mac',
  windows: 'on your PC',
  web: 'in your browser',
}

/** Of a question that the rider answered on another device. */
export function answeredWords(said: SaidThere, change: PlanChange | undefined, today: Day): string {
  const place = devicePlaces[said.on] ?? 'on another device'
  if (!change) return `You answered this ${place}.`
  const isYes = said.answer === 'yes'
  if (change.kind === 'range') {
    const watts = isYes ? change.ftpAfter : change.ftpBefore
    return watts === undefined
      ? `Your FTP is as you said ${place}.`
      : `Your FTP is ${watts} W, as you said ${place}.`
  }
  const ride = `${dayOwnFirst(change.date, today)} ride`
  const minutes = minutesOf(isYes ? change.after : change.before)
  if (minutes !== undefined && minutesOf(change.after) !== minutesOf(change.before)) {
    return `${ride} is ${minutes} minutes, as you said ${place}.`
  }
  return `${ride} ${isYes ? 'changed' : 'is as planned'}, as you said ${place}.`
}

/** The ride's length, when the change gave it another. */
export function newMinutes({ before, after }: PlanChange): number | undefined {
  const minutes = minutesOf(after)
  return minutes === minutesOf(before) ? undefined : minutes
}
