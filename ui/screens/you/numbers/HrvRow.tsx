import { formatShortDate } from '#core/base/day-words.ts'
import { NumberRow } from './NumberRow.tsx'
import { useTrackerNights } from './use-tracker-nights.ts'
import { usualHrv } from './usual-hrv.ts'

export function HrvRow() {
  const { trackers, failed } = useTrackerNights()
  const usual = trackers && usualHrv(trackers)
  const isKnown = failed || trackers !== undefined
  return (
    <NumberRow
      label="HRV"
      unit="ms"
      value={usual?.ms}
      unsetWords={isKnown ? 'Not known yet' : 'Loading…'}
      source={
        usual
          ? `Your usual, from your nights · ${formatShortDate(usual.day)}`
          : isKnown && 'Your HRV comes from a sleep tracker.'
      }
    />
  )
}
