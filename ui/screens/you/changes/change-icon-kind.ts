import type { RuleEvent } from '#core/contract/records/athlete-records.ts'
import type { ChangeRecord } from '#platform/rider/changes/change-record.ts'
import type { ChangeIconKind } from './change-log-entry.ts'

const kinds: Readonly<Record<Exclude<ChangeRecord['kind'], 'answer'>, ChangeIconKind>> = {
  maxHr: 'heart',
  restingHr: 'heart',
  weight: 'scale',
  rampTest: 'bolt',
  ftp: 'bolt',
  goalSet: 'flag',
  goalEnded: 'flag',
  planStarted: 'bars',
  planEnded: 'bars',
  planDays: 'bars',
  scheduleChanged: 'calendar',
}

export function changeIconKind(record: ChangeRecord): ChangeIconKind {
  return record.kind === 'answer' ? answerIconKind(record.event) : kinds[record.kind]
}

function answerIconKind({ kind, inputs }: RuleEvent): ChangeIconKind {
  if (kind === 'site_profile') {
    return typeof inputs.weightKg === 'number' && typeof inputs.ftpWatts !== 'number' ? 'scale' : 'bolt'
  }
  if (kind.startsWith('ftp.') || kind === 'plan.felt') return 'bolt'
  if (kind.startsWith('max_hr.')) return 'heart'
  if (kind.startsWith('week.') || kind === 'schedule.day') return 'calendar'
  return kind.startsWith('plan.') && kind !== 'plan.calibration' ? 'bars' : 'asked'
}
