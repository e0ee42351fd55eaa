import { formatShortDate } from '#core/base/day-words.ts'
import { localDateOf } from '#core/base/days.ts'
import { joinFacts } from '#core/words/phrases.ts'
import { formatTimeAgo } from '#core/words/time-ago.ts'
import { LastErrorNotice, LinkedServiceCard, type ServiceCardProps } from './LinkedServiceCard.tsx'

const garmin = {
  id: 'garmin',
  name: 'Garmin',
  mark: 'G',
  summary: 'Brings in your rides and your nights of sleep from Garmin, each time your Garmin syncs.',
} as const

export function GarminCard(state: ServiceCardProps) {
  const { nowMs } = state
  return (
    <LinkedServiceCard
      {...state}
      service={garmin}
      waitingDetail="Finish connecting in your browser, then come back here. You have ten minutes."
      notConnected="Not connected. Garmin starts sending the day you connect; for earlier rides, export the files from Garmin Connect and add them to Ormelo."
      revoked="Garmin stopped sharing with Ormelo. Reconnect to start again."
      connected={({ lastCheckedAt, latestDay, lastError }) => ({
        status: { tone: 'settled', label: '✓ Connected' },
        detail: joinFacts(
          lastCheckedAt
            ? `Garmin last sent something ${formatTimeAgo(lastCheckedAt, nowMs)}`
            : 'Nothing yet. Your first ride or night arrives the next time your Garmin syncs.',
          latestDay && `latest night ${formatShortDate(latestDay, localDateOf(nowMs))}`,
        ),
        body: <LastErrorNotice title="Not everything is coming in" error={lastError} />,
      })}
    />
  )
}
