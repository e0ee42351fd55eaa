import { formatShortDate } from '#core/base/day-words.ts'
import { useNightsData } from '../../../parts/nights/use-nights-data.ts'
import { NumberRow } from './NumberRow.tsx'
import { usualHrv } from './usual-hrv.ts'

export function HrvRow() {
  const { data, failure } = useNightsData()
  const usual = data && usualHrv(data)
  const isKnown = failure !== undefined || data !== undefined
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
