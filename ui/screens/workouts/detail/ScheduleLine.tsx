import type { ReactNode } from 'react'
import { formatShortDate } from '#core/base/day-words.ts'
import { stripVolumeEnding } from '#core/words/plan-names.ts'
import { Facts } from '../../../kit/Facts.tsx'
import { useToday } from '../../../kit/hooks/use-clock.tsx'
import type { PlanLine } from './detail-props.ts'

/** When a ride is planned, where it stands in its plan, and which other ride it would stand in for. */
export function ScheduleLine({ line, instead }: { readonly line: PlanLine; readonly instead?: ReactNode }) {
  return (
    <Facts>
      {formatShortDate(line.date, useToday())}
      {line.planName ? <strong>{stripVolumeEnding(line.planName)}</strong> : 'You added this'}
      {placeWords(line)}
      {instead && <span>instead of {instead}</span>}
    </Facts>
  )
}

function placeWords({ planName, weekNumber, rideIndex, rideCount }: PlanLine): string | undefined {
  if (!planName || weekNumber === undefined) return undefined
  const ride = rideIndex !== undefined && rideCount !== undefined ? `, ride ${rideIndex} of ${rideCount}` : ''
  return `week ${weekNumber}${ride}`
}
