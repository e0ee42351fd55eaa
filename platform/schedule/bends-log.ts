import { type EntityId, idFromKey, newId } from '#core/base/ids.ts'
import type { AppInfo } from '#core/contract/bridge.ts'
import type { RuleEvent } from '#core/contract/records/athlete-records.ts'
import type { ChangeKind, OccasionChange, PlanChange } from '#core/contract/records/goal-records.ts'
import type { BendsQuestion, Occasion } from '#core/schedule/occasions/occasion.ts'
import { answerActions, type OccasionAnswer } from '#core/schedule/occasions/occasion-answers.ts'
import { type OccasionEvent, occasionFigures } from '#core/schedule/occasions/occasion-events.ts'
import { riderOnceRule } from '#core/schedule/occasions/planned-share.ts'
import { logKindOf } from '#core/schedule/rules.ts'
import { type RuleEntry, type RuleLog, ruleEventOf } from '../rider/rule-log.ts'

/** Which of the rider's devices gives an answer, so that the others can say where it was given. */
export type AnsweringDevice = Pick<AppInfo, 'installId' | 'platform'>

/** Writes down what was asked and answered about the plan. */
interface BendsLog {
  /** Unless it is among the events that are known. */
  offered(occasion: Occasion, event: OccasionEvent, known: readonly RuleEvent[]): Promise<void>
  answered(question: BendsQuestion, answer: OccasionAnswer, device: AnsweringDevice): Promise<void>
  undone(change: PlanChange): Promise<void>
  seen(change: PlanChange): Promise<void>
  /** As if the rider had said "not now" to the rules that put another workout in a ride's place. It is ridden in full. */
  chosen(scheduledId: EntityId): Promise<void>
  standing(changeKind: ChangeKind, on: boolean): Promise<void>
}

export function createBendsLog({ logEvent }: Pick<RuleLog, 'logEvent'>, now: () => number): BendsLog {
  /** The same on every device, so that one event told by two of them is one entry. */
  const logOnce = async (entry: RuleEntry, about: EntityId) => {
    const id = await idFromKey('ruleEvent', `${about}|${entry.kind}|${entry.action}`, 0)
    await logEvent(ruleEventOf(entry, now(), id))
  }
  const logChange = (action: 'undone' | 'seen', change: PlanChange) => {
    const { id, rule, groupId, scheduledId, date } = change
    const inputs = {
      changeId: id,
      rule,
      day: date,
      ...(groupId ? { occasionId: groupId } : {}),
      ...(scheduledId ? { scheduledId } : {}),
    }
    return logOnce({ kind: logKindOf(rule), action, inputs }, id)
  }
  return {
    async offered({ id, rule }, { action, inputs, note }, known) {
      const kind = note ? 'plan.calibration' : logKindOf(rule)
      const isLogged = known.some(
        (event) => event.kind === kind && event.action === action && event.inputs.occasionId === id,
      )
      if (!isLogged) await logOnce({ kind, action, inputs }, id)
    },
    answered({ occasion, decision }, answer, { installId: device, platform: on }) {
      const { ask, askAlone, blocked } = decision
      const change = ask[0] ?? askAlone[0] ?? occasion.changes[0]
      const inputs = {
        ...occasionFigures(occasion, change),
        ...(blocked || answer === 'always' ? {} : ftpFigures(change)),
        device,
        on,
      }
      const kind = blocked ? 'plan.calibration' : logKindOf(occasion.rule)
      return logOnce({ kind, action: answerActions[answer], inputs }, occasion.id)
    },
    undone: (change) => logChange('undone', change),
    seen: (change) => logChange('seen', change),
    async chosen(scheduledId) {
      for (const [source, rule] of [
        ['fit', 'fit.shorter'],
        ['swap', 'swap.strap'],
      ] as const) {
        const occasion = { id: newId('ruleEvent', now()), rule, source }
        const inputs = { ...occasionFigures(occasion, undefined), scheduledId }
        await logEvent(ruleEventOf({ kind: logKindOf(rule), action: answerActions.not_now, inputs }, now()))
      }
      const inputs = { rule: riderOnceRule, scheduledId, share: 1 }
      await logEvent(ruleEventOf({ kind: 'plan.felt', action: 'switched', inputs }, now()))
    },
    standing: (changeKind, on) =>
      logEvent(
        ruleEventOf(
          {
            kind: 'plan.kinds',
            action: on ? 'kind_on' : 'kind_off',
            inputs: { changeKind, setFrom: 'settings' },
          },
          now(),
        ),
      ),
  }
}

function ftpFigures(change: OccasionChange | undefined): Readonly<Record<string, number>> {
  return change?.op.op === 'ftp'
    ? { currentWatts: change.op.fromWatts, proposedWatts: change.op.toWatts }
    : {}
}
