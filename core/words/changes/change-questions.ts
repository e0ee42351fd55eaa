import { formatRelativeDay } from '../../base/day-words.ts'
import { type Day, localDateOf } from '../../base/days.ts'
import type { ChangeKind, ChangeReason, OccasionChange } from '../../contract/records/goal-records.ts'
import type { BendsQuestion } from '../../schedule/occasions/occasion.ts'
import { ruleByCode, type StoredRuleCode } from '../../schedule/rules.ts'
import { dayOwn } from './change-facts.ts'

interface PlanQuestionWords {
  readonly headline: string
  readonly yes: string
  /** Why the trainer's readings may be to blame instead. */
  readonly line?: string
}

type FtpStep = Extract<OccasionChange['op'], { op: 'ftp' }>

/** The change that a question is about. */
export function askedChange({ occasion, decision }: BendsQuestion): OccasionChange | undefined {
  return decision.ask[0] ?? decision.askAlone[0] ?? occasion.changes[0]
}

/** How a change of the plan is put to the rider. */
export function bendQuestion(question: BendsQuestion, today: Day): PlanQuestionWords {
  const change = askedChange(question)
  const doubt = change && calibrationDoubt(change.reason, today)
  const { rule } = question.occasion
  const words =
    change?.op.op === 'ftp'
      ? { headline: ftpHeadline(change.op, rule, change.reason, doubt !== undefined), yes: 'Yes' }
      : rideQuestion(change, rule, today, doubt ? ' anyway' : '')
  return { ...words, ...(doubt ? { line: doubt } : {}) }
}

function ftpHeadline(
  { fromWatts, toWatts }: FtpStep,
  rule: StoredRuleCode,
  { method, timeOff }: ChangeReason,
  isDoubted: boolean,
): string {
  const isRaise = toWatts > fromWatts
  const set = `${isRaise ? 'raise' : 'lower'} your FTP to ${toWatts} W`
  const plain = `${isRaise ? 'Raise' : 'Lower'} your FTP to ${toWatts} W`
  if (isDoubted) return `${plain} anyway?`
  if (rule === 'F10') return `Harder rides still feel easy: ${set}?`
  if (rule === 'ftp.provisional') return `Rides feel ${isRaise ? 'easy' : 'hard'}: ${set}?`
  if (rule === 'ftp.proposal') {
    if (timeOff) return `You’ve had time off: ${set}?`
    const source = method === 'ramp_test' ? 'Your ramp test suggests' : 'Recent rides suggest'
    return `${source} a ${isRaise ? 'higher' : 'lower'} FTP: ${isRaise ? 'raise' : 'lower'} it to ${toWatts} W?`
  }
  return `${plain}?`
}

function rideQuestion(
  change: OccasionChange | undefined,
  rule: StoredRuleCode,
  today: Day,
  anyway: string,
): Omit<PlanQuestionWords, 'line'> {
  const ride = `${change ? dayOwn(change.date, today) : 'today’s'} ride`
  if (rule === 'fit.shorter') return shorterQuestion(change, ride)
  if (rule === 'swap.strap') {
    return { headline: `No heart-rate strap lately: set ${ride} by power?`, yes: 'Yes, by power' }
  }
  if (rule === 'F8') return { headline: `Rides feel easy: make ${ride} harder?`, yes: 'Yes, make it harder' }
  const need = ruleByCode(rule)?.after === 'hard rides' ? 'easier' : change?.needs[0]
  const toDay = change?.op.op === 'move' ? ` to ${formatRelativeDay(change.op.toDate, today)}` : ''
  const byNeed: Readonly<Partial<Record<ChangeKind, Omit<PlanQuestionWords, 'line'>>>> = {
    moved: { headline: `Move ${ride}${toDay}?`, yes: 'Yes, move it' },
    shorter: { headline: `Shorten ${ride}?`, yes: 'Yes, shorten it' },
    easier: { headline: `Make ${ride} easier${anyway}?`, yes: 'Yes, make it easier' },
    harder: { headline: `Make ${ride} harder?`, yes: 'Yes, make it harder' },
    swapped: { headline: `Swap ${ride} for a similar one?`, yes: 'Yes, swap it' },
  }
  return (need && byNeed[need]) ?? { headline: `Change ${ride}?`, yes: 'Yes, change it' }
}

function shorterQuestion(change: OccasionChange | undefined, ride: string): Omit<PlanQuestionWords, 'line'> {
  const { slotMinutes } = change?.reason ?? {}
  const slot = typeof slotMinutes === 'number' ? slotMinutes : undefined
  const minutes = change?.op.op === 'replace' ? Math.round(change.op.seconds / 60) : slot
  return {
    headline: `Shorten ${ride} to fit your ${slot === undefined ? 'day' : `${slot} minutes`}?`,
    yes: minutes === undefined ? 'Yes, shorten it' : `Yes, ${minutes} min`,
  }
}

/** Why the rider's power readings, not the rider, may be what changed. */
export function calibrationDoubt(reason: ChangeReason, today: Day): string | undefined {
  if (reason.calibration !== 'failed') return undefined
  if (reason.changedSource) {
    return 'It may be your power readings, not you: your rides weren’t all measured by the same trainer or power meter.'
  }
  const since = calibratedOn(reason, today)
  return since
    ? `It may be your trainer, not you: its power readings haven’t been checked since ${since}.`
    : 'It may be your trainer, not you: Ormelo has no record of it being calibrated.'
}

/** Asks for a calibration before rides that feel different may change the plan. */
export function calibrateQuestion(
  question: BendsQuestion,
  today: Day,
  canCalibrateHere = true,
): { readonly headline: string; readonly line: string } {
  const reason = question.occasion.changes[0]?.reason ?? {}
  const since = calibratedOn(reason, today)
  const direction = feltDirection(question)
  const felt = `Your rides have ${direction ? `felt ${direction}` : 'changed'}`
  const cause = reason.changedSource
    ? 'they weren’t all measured on the same trainer or power meter, so the numbers may not compare'
    : since
      ? `your trainer’s power readings haven’t been checked since ${since}`
      : 'Ormelo has no record of your trainer’s power readings being checked'
  return {
    headline: canCalibrateHere
      ? 'Calibrate your trainer now?'
      : 'Calibrate your trainer on the computer it connects to',
    line: `${felt}, and ${cause}.`,
  }
}

function feltDirection(question: BendsQuestion): 'easy' | 'hard' | undefined {
  const after = ruleByCode(question.occasion.rule)?.after
  if (after === 'easy rides') return 'easy'
  if (after === 'hard rides') return 'hard'
  const op = askedChange(question)?.op
  if (op?.op !== 'ftp' || op.toWatts === op.fromWatts) return undefined
  return op.toWatts > op.fromWatts ? 'easy' : 'hard'
}

function calibratedOn({ lastCalibratedAt }: ChangeReason, today: Day): string | undefined {
  return typeof lastCalibratedAt === 'string'
    ? formatRelativeDay(localDateOf(lastCalibratedAt), today)
    : undefined
}
