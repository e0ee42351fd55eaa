import { compareText } from '../../base/compare-text.ts'
import { formatLongDate, weekdayName } from '../../base/day-words.ts'
import { localDateOf } from '../../base/days.ts'
import type { PlanChange } from '../../contract/records/goal-records.ts'
import { ruleByCode, type StoredRuleCode } from '../../schedule/rules.ts'
import { countWord } from '../numbers.ts'

type ReasonLine = (change: PlanChange, group: readonly PlanChange[]) => string | undefined

const feltHard: ReasonLine = () => 'Your last few rides felt harder than Ormelo expected.'
const afterTimeOff = 'After your time off the bike.'

const reasonLines: Readonly<Partial<Record<StoredRuleCode, ReasonLine>>> = {
  'fit.shorter': (change) => {
    const { slotMinutes } = change.reason
    return typeof slotMinutes === 'number'
      ? `To fit your ${slotMinutes} minutes on ${newWeekday(change)}.`
      : undefined
  },
  'swap.strap': (change) => {
    const { noStrapRides } = change.reason
    const rides = countWord(typeof noStrapRides === 'number' ? noStrapRides : 3)
    return `You haven’t worn a heart-rate strap on your last ${rides} rides, so ${newWeekday(change)}’s ride uses power instead.`
  },
  F1: feltHard,
  F2: feltHard,
  F3: feltHard,
  F5: feltHard,
  F6: () => 'Your rides have felt harder than they should at your FTP.',
  F8: () => 'Your last few rides felt easier than Ormelo expected.',
  F10: () => 'Your last rides mostly felt easy.',
  'ftp.provisional': ({ ftpBefore = 0, ftpAfter = 0 }) =>
    `Your last rides mostly felt ${ftpAfter < ftpBefore ? 'hard' : 'easy'}.`,
  'ftp.proposal': ({ reason: { method, timeOff } }) => {
    if (timeOff) return afterTimeOff
    return method === 'ramp_test' ? 'From your ramp test.' : 'From your rides since your FTP was set.'
  },
  'ftp.range_after_gap': () => afterTimeOff,
  L2: (change, group) => {
    if (change.reason.dropped) {
      const missed = group.find(({ id, before }) => id !== change.id && before.date)?.before.date
      return missed
        ? `To make room for ${weekdayName(missed)}’s hard ride, which you missed.`
        : 'To make room for the hard ride you missed.'
    }
    return change.before.date && `You missed it on ${weekdayName(change.before.date)}.`
  },
  T3: ({ reason: { mode } }) =>
    mode === 'tired' ? 'You said you were tired.' : 'You missed several rides lately.',
  J2: () => 'Easy rides only, until you’re cleared to ride hard.',
}

/** Why a change was made; nothing where its rule has no short reason. */
export function changeReasonLine(change: PlanChange, group: readonly PlanChange[]): string | undefined {
  return (reasonLines[change.rule] ?? timeOffLine)(change, group)
}

const timeOffLine: ReasonLine = (change) => {
  const { mode } = change.reason
  if (mode === 'tired') return 'You said you were tired.'
  if (mode === 'ill') return 'An easy start back after being sick.'
  const days = daysOffOf(change)
  return days ? `An easy start back after ${daysOffWords(days)}.` : undefined
}

/** `Changed on Monday 5 January, after nine days off` */
export function groupHeading(group: readonly PlanChange[]): string {
  const [first, ...others] = group.toSorted((a, b) => compareText(a.madeAt, b.madeAt))
  if (!first) return ''
  const made = `Changed on ${formatLongDate(localDateOf(first.madeAt))}`
  if (first.reason.mode === 'tired') return `${made}, after you said you were tired`
  if (first.reason.mode === 'ill') return `${made}, after being sick`
  const days = [first, ...others].map(daysOffOf).find((gap) => gap !== undefined)
  if (days) return `${made}, after ${daysOffWords(days)}`
  return ruleByCode(first.rule)?.after === 'hard rides' ? `${made}, after rides felt hard` : made
}

function daysOffOf({ reason }: PlanChange): number | undefined {
  return typeof reason.gap === 'number' && reason.gap > 0 ? reason.gap : undefined
}

function daysOffWords(days: number): string {
  return `${countWord(days)} ${days === 1 ? 'day' : 'days'} off`
}

function newWeekday({ after, date }: PlanChange): string {
  return weekdayName(after.date ?? date)
}
