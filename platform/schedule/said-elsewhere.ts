import { type Day, localDateOf } from '#core/base/days.ts'
import type { EntityId } from '#core/base/ids.ts'
import type { RuleEvent } from '#core/contract/records/athlete-records.ts'
import { latestBy } from '#core/training/rides/latest-by.ts'

/** An answer that the rider gave on another of their devices. */
export interface SaidElsewhere {
  readonly answer: 'yes' | 'not_now'
  /** The other device's platform. */
  readonly on: string
  readonly occasionId: EntityId
  readonly scheduledId?: EntityId
}

export function saidElsewhere(
  answers: readonly RuleEvent[],
  ownDevice: string,
  today: Day,
): SaidElsewhere | undefined {
  const elsewhere = answers.flatMap(({ kind, action, at, inputs }) => {
    const { device, on, occasionId, scheduledId } = inputs
    if (kind === 'plan.calibration' || localDateOf(at) !== today) return []
    if (typeof device !== 'string' || device === ownDevice) return []
    if (typeof on !== 'string' || typeof occasionId !== 'string') return []
    const answer = action === 'kept' ? ('not_now' as const) : ('yes' as const)
    return [
      { at, said: { answer, on, occasionId, ...(typeof scheduledId === 'string' ? { scheduledId } : {}) } },
    ]
  })
  return latestBy(elsewhere, ({ at }) => at)?.said
}
