import { formatShortDate } from '#core/base/day-words.ts'
import { localDateOf } from '#core/base/days.ts'
import { joinFacts } from '#core/words/phrases.ts'
import { formatTimeAgo } from '#core/words/time-ago.ts'
import { Button } from '../../../kit/Button.tsx'
import { CheckNowButton, LastErrorNotice, LinkedServiceCard } from '../services/LinkedServiceCard.tsx'
import { type NightsCardProps, NightsLink } from '../services/OuraCard.tsx'

interface SleepNumberCardProps extends NightsCardProps {
  readonly onChangeSide: () => void
}

const sleepNumber = {
  id: 'sleep-number',
  name: 'Sleep Number',
  mark: 'S',
  summary: 'Brings in last night’s sleep, heart rate and breathing from your bed.',
} as const

export function SleepNumberCard({ onCheck, onChangeSide, onOpenNights, ...state }: SleepNumberCardProps) {
  const { nowMs, pending } = state
  const isChecking = pending === 'check'
  return (
    <LinkedServiceCard
      {...state}
      service={sleepNumber}
      revoked="Sleep Number no longer takes your saved password. Reconnect to bring in new nights."
      connected={({ athleteName, bedSide, lastCheckedAt, latestDay, lastError }) => ({
        status: isChecking
          ? { tone: 'working', label: 'Checking Sleep Number…' }
          : { tone: 'settled', label: '✓ Connected' },
        detail: joinFacts(
          athleteName,
          bedSide && `${bedSide} side`,
          lastCheckedAt ? `checked ${formatTimeAgo(lastCheckedAt, nowMs)}` : 'not checked yet',
          latestDay
            ? `nights up to ${formatShortDate(latestDay, localDateOf(nowMs))}`
            : 'nights arrive each morning',
        ),
        actions: (
          <>
            <CheckNowButton checking={isChecking} onCheck={onCheck} />
            <Button variant="ghost" loading={pending === 'side'} onClick={onChangeSide}>
              Change side
            </Button>
          </>
        ),
        lead: <NightsLink name="Sleep Number" onOpen={onOpenNights} />,
        body: <LastErrorNotice error={lastError} />,
      })}
    />
  )
}
