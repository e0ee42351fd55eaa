import type { RuleAction, RuleEvent } from '../../contract/records/athlete-records.ts'
import type { OccasionChange } from '../../contract/records/goal-records.ts'
import type { Occasion, OccasionDecision } from './occasion.ts'
import type { CalibrationVerdict } from './power-calibration.ts'

export interface OccasionEvent {
  readonly action: RuleAction
  readonly inputs: RuleEvent['inputs']
  /** It is about the calibration that stands before the change. */
  readonly note?: true
}

/** What the log keeps of an offer: what was made without asking, and what is asked. */
export function occasionEvents(
  occasion: Occasion,
  { make, ask, askAlone, blocked }: OccasionDecision,
  verdict?: CalibrationVerdict,
): OccasionEvent[] {
  const calibration: RuleEvent['inputs'] = verdict ? { calibration: verdict.state } : {}
  const event = (action: RuleAction, change: OccasionChange | undefined): OccasionEvent => ({
    action,
    inputs: { ...occasionFigures(occasion, change), ...calibration },
  })
  if (blocked) return [{ ...event('shown', occasion.changes[0]), note: true }]
  // the rider's own request is in the log already
  if (occasion.answered) return []
  const asked = [...ask, ...askAlone]
  return [
    ...(make.length > 0 ? [event('applied', make[0])] : []),
    ...(asked.length > 0 ? [event('shown', asked[0])] : []),
  ]
}

/** What tells an occasion in the log. */
export function occasionFigures(
  { id, rule, source }: Pick<Occasion, 'id' | 'rule' | 'source'>,
  change: Pick<OccasionChange, 'date' | 'scheduledId'> | undefined,
): RuleEvent['inputs'] {
  return {
    occasionId: id,
    rule,
    source,
    ...(change ? { day: change.date } : {}),
    ...(change?.scheduledId ? { scheduledId: change.scheduledId } : {}),
  }
}
