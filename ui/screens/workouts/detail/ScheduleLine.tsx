import { formatShortDate } from '#core/base/day-words.ts'
import { stripVolumeEnding } from '#core/words/plan-names.ts'
import { useToday } from '../../../kit/hooks/use-clock.tsx'
import type { PlanLine } from './detail-props.ts'

/** When a ride is planned, and where it stands in its plan. */
export function ScheduleLine({
  line,
  dateOnly = false,
}: {
  readonly line: PlanLine
  readonly dateOnly?: boolean
}) {
  const date = formatShortDate(line.date, useToday())
  if (dateOnly) return date
  if (!line.planName) return `${date} · You added this`
  return (
    <>
      {date} · <strong>{stripVolumeEnding(line.planName)}</strong>
      {placeWords(line)}
    </>
  )
}

function placeWords({ weekNumber, rideIndex, rideCount }: PlanLine): string {
  if (weekNumber === undefined) return ''
  const ride = rideIndex !== undefined && rideCount !== undefined ? `, ride ${rideIndex} of ${rideCount}` : ''
  return ` · week ${weekNumber}${ride}`
}
