import type { RuleKind } from '../contract/records/athlete-records.ts'

/**
 * The rules by which the plan follows the rider's days. In their words:
 *
 * - change: one thing that becomes different: a ride, the FTP, days off.
 * - occasion: something happened after which a rule would make changes. They are made, or not, as one.
 * - offer: the occasion is put forward. What the rider has said yes to for good is made at once.
 * - question: what is left of an offer waits for the rider's answer.
 * - bend: the plan takes on the changes of an occasion; each can be undone.
 * - proposal: what is shown of all this beside a question: after missed rides, or about a new FTP.
 */
const rules = {
  L1: { name: 'a day or two missed', after: 'time off', does: 'nothing', log: 'plan.missed' },
  L2: { name: 'missed hard ride made up', after: 'time off', does: 'move', log: 'plan.missed' },
  L3: { name: 'missed ride left behind', after: 'time off', does: 'nothing', log: 'plan.missed' },
  L4: { name: 'reason asked first', after: 'time off', does: 'nothing', log: 'plan.missed' },
  L5: { name: 'easy first rides back', after: 'time off', does: 'easier', log: 'plan.missed' },
  L6: { name: 'one hard ride in the first three', after: 'time off', does: 'easier', log: 'plan.missed' },
  L7: { name: 'days off count as recovery', after: 'time off', does: 'nothing', log: 'plan.missed' },
  L8: { name: 'missed week repeated', after: 'time off', does: 'week later', log: 'plan.missed' },
  L9: { name: 'base weeks may be left out', after: 'time off', does: 'nothing', log: 'plan.missed' },
  L10: { name: 'lower targets back', after: 'time off', does: 'easier', log: 'plan.missed' },
  L11: { name: 'FTP estimated lower', after: 'time off', does: 'nothing', log: 'plan.missed' },
  L12: { name: 'weeks dropped before the event', after: 'time off', does: 'drop weeks', log: 'plan.missed' },
  L13: { name: 'easier week back', after: 'time off', does: 'easier', log: 'plan.missed' },
  L14: { name: 'on from the recovery week', after: 'time off', does: 'nothing', log: 'plan.missed' },
  L15: { name: 'test in the second week', after: 'time off', does: 'nothing', log: 'plan.missed' },
  L16: { name: 'new plan', after: 'time off', does: 'nothing', log: 'plan.missed' },
  T1: { name: 'tired: missed ride skipped', after: 'time off', does: 'nothing', log: 'plan.missed' },
  T2: { name: 'tired: next hard ride easier', after: 'time off', does: 'easier', log: 'plan.missed' },
  T3: { name: 'tired again: recovery first', after: 'time off', does: 'easier', log: 'plan.missed' },
  I1: { name: 'signs for a doctor', after: 'time off', does: 'nothing', log: 'plan.missed' },
  I2: { name: 'off sick', after: 'time off', does: 'pause', log: 'plan.missed' },
  I3: { name: 'easy rides with a cold', after: 'time off', does: 'nothing', log: 'plan.missed' },
  I4: { name: 'back from illness in steps', after: 'time off', does: 'easier', log: 'plan.missed' },
  I5: { name: 'more easy rides after illness', after: 'time off', does: 'easier', log: 'plan.missed' },
  I6: { name: 'effort after a fever', after: 'time off', does: 'nothing', log: 'plan.missed' },
  I7: { name: 'week repeated after illness', after: 'time off', does: 'week later', log: 'plan.missed' },
  I8: { name: 'dates of an illness kept', after: 'time off', does: 'nothing', log: 'plan.missed' },
  J1: { name: 'off injured', after: 'injury', does: 'pause', log: 'plan.missed' },
  J2: { name: 'easy rides until cleared', after: 'injury', does: 'easier', log: 'plan.missed' },
  J3: { name: 'cleared for everything', after: 'injury', does: 'nothing', log: 'plan.missed' },
  A1: { name: 'planned break', after: 'break', does: 'nothing', log: 'plan.missed' },

  F1: { name: 'stopped rides: lower targets', after: 'hard rides', does: 'easier', log: 'plan.felt' },
  F2: { name: 'tired legs: next hard ride easier', after: 'hard rides', does: 'easier', log: 'plan.felt' },
  F3: { name: 'still tired: an easy week', after: 'hard rides', does: 'easier', log: 'plan.felt' },
  F5: { name: 'no known reason: lower targets', after: 'hard rides', does: 'easier', log: 'plan.felt' },
  F6: { name: 'targets too high: lower FTP', after: 'hard rides', does: 'ftp', log: 'plan.felt' },
  F7: { name: 'test to find out', after: 'unexpected rides', does: 'test', log: 'plan.felt' },
  F8: { name: 'harder ride', after: 'easy rides', does: 'harder', log: 'plan.felt' },
  F8a: { name: 'planned test will tell', after: 'easy rides', does: 'nothing', log: 'plan.felt' },
  F10: { name: 'still easy: higher FTP', after: 'easy rides', does: 'ftp', log: 'plan.felt' },
  rider_once: { name: 'share chosen for one ride', after: 'request', does: 'nothing', log: 'plan.felt' },

  'fit.shorter': { name: 'ride fitted to its day', after: 'short day', does: 'shorter', log: 'plan.fit' },
  'swap.strap': { name: 'power, not heart rate', after: 'no strap', does: 'swap', log: 'plan.swap' },
  'ftp.proposal': { name: 'FTP from efforts', after: 'efforts', does: 'ftp', log: 'ftp.proposal' },
  'ftp.provisional': { name: 'FTP from feel', after: 'first rides', does: 'ftp', log: 'ftp.provisional' },
  'ftp.range_after_gap': { name: 'FTP after a gap', after: 'time off', does: 'ftp', log: 'plan.missed' },
} as const satisfies Readonly<Record<string, Rule>>

interface Rule {
  readonly name: string
  /** What the rider did, or had, before it applies. */
  readonly after: string
  /** What becomes of the plan. A rule that does nothing is only told, or asks. */
  readonly does:
    | 'nothing'
    | 'move'
    | 'easier'
    | 'harder'
    | 'shorter'
    | 'swap'
    | 'test'
    | 'ftp'
    | 'pause'
    | 'week later'
    | 'drop weeks'
  /** The kind of entry under which the log keeps it. */
  readonly log: RuleKind
}

export type RuleCode = keyof typeof rules

function isRuleCode(code: unknown): code is RuleCode {
  return typeof code === 'string' && Object.hasOwn(rules, code)
}

/** A code as records carry it. The last one stands for any that a newer version may have written. */
export type StoredRuleCode = RuleCode | 'a rule of a newer version'

export function ruleByCode(code: StoredRuleCode): (typeof rules)[RuleCode] | undefined {
  return isRuleCode(code) ? rules[code] : undefined
}

export function logKindOf(code: StoredRuleCode): RuleKind {
  return ruleByCode(code)?.log ?? 'plan.missed'
}
