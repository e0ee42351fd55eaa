import type { StoredRuleCode } from '#core/schedule/rules.ts'
import { ruleReasonOf } from '../../why/rule-reasons.ts'
import type { WhyModel } from '../../why/why-model.ts'

/** A rule of the plan, as an explanation cites it. */
export function ruleOf(code: StoredRuleCode): NonNullable<WhyModel['rule']> {
  const { reason, source, studies } = ruleReasonOf(code)
  return { says: reason, more: source, ...(studies ? { studies } : {}) }
}
