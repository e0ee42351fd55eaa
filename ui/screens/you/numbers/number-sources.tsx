import type { ReactNode } from 'react'
import { formatShortDate } from '#core/base/day-words.ts'
import { type Instant, localDateOf } from '#core/base/days.ts'
import type { BaselineValue } from '#core/training/baselines/baseline-report.ts'
import { countNoun } from '#core/words/numbers.ts'

function measuredDateWords(moment: Instant): string {
  return formatShortDate(localDateOf(moment))
}

export function setByYou(moment?: Instant): ReactNode {
  return (
    <>
      <strong>Set by you</strong>
      {moment && ` · ${measuredDateWords(moment)}`}
    </>
  )
}

export function maxHrSourceWords({ source, measuredAt, evidenceCount = 0 }: BaselineValue): ReactNode {
  if (source === 'rider') return setByYou(measuredAt)
  if (source === 'ramp_test') return `From your ramp test · ${measuredDateWords(measuredAt)}`
  return evidenceCount > 0
    ? `From ${countNoun(evidenceCount, 'ride', 'rides')} with heart rate`
    : 'From your rides'
}

export function restingSourceWords({ source, measuredAt, evidenceCount }: BaselineValue): ReactNode {
  if (source === 'rider') return setByYou(measuredAt)
  const nights = evidenceCount ? `From your last ${evidenceCount} nights` : 'From your nights'
  return `${nights} · ${measuredDateWords(measuredAt)}`
}
