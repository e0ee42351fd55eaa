import { formatShortDate } from '#core/base/day-words.ts'
import { daysBetween, localDateOf } from '#core/base/days.ts'
import { joinFacts } from '#core/words/phrases.ts'
import { formatTimeAgo } from '#core/words/time-ago.ts'
import { Text } from '../../../kit/Text.tsx'
import { CheckNowButton, LastErrorNotice, LinkedServiceCard } from '../services/LinkedServiceCard.tsx'
import { type NightsCardProps, NightsLink } from '../services/OuraCard.tsx'

const eightSleep = {
  id: 'eight-sleep',
  name: 'Eight Sleep',
  mark: '8',
  brand: 'eight-sleep',
  summary: 'Brings in last night’s sleep, heart rate variability and resting heart rate from your Pod.',
} as const

/** Longer than a weekend away. */
const quietAfterDays = 3

export function EightSleepCard({ onCheck, onOpenNights, ...state }: NightsCardProps) {
  const { nowMs, pending } = state
  const today = localDateOf(nowMs)
  const isChecking = pending === 'check'
  return (
    <LinkedServiceCard
      {...state}
      service={eightSleep}
      revoked="Eight Sleep stopped accepting your password. Connect again to keep your nights coming."
      connected={({ athleteName, bedSide, lastCheckedAt, latestDay, lastError }) => {
        const quietSince = latestDay && daysBetween(latestDay, today) > quietAfterDays ? latestDay : undefined
        return {
          status: isChecking
            ? { tone: 'working', label: 'Checking Eight Sleep…' }
            : quietSince
              ? { tone: 'working', label: `No new nights since ${formatShortDate(quietSince, today)}` }
              : { tone: 'settled', label: '✓ Connected' },
          detail: joinFacts(
            athleteName,
            bedSide && `${bedSide} side`,
            lastCheckedAt ? `checked ${formatTimeAgo(lastCheckedAt, nowMs)}` : 'not checked yet',
            'checks every 15 minutes',
          ),
          actions: <CheckNowButton checking={isChecking} onCheck={onCheck} />,
          lead: <NightsLink name="Eight Sleep" onOpen={onOpenNights} />,
          body: (
            <>
              <LastErrorNotice error={lastError} />
              {quietSince && (
                <Text size="small" tone="soft">
                  Is the Pod switched on, and its membership active? Nights arrive once the Pod records them.
                </Text>
              )}
            </>
          ),
        }
      }}
    />
  )
}
