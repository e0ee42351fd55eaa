import { joinFacts } from '#core/words/phrases.ts'
import { formatTimeAgo } from '#core/words/time-ago.ts'
import { finishConnecting, latestDayWords } from './connected-words.ts'
import { LinkedServiceCard, type ServiceCardProps } from './LinkedServiceCard.tsx'

export function GarminCard(props: ServiceCardProps) {
  const { nowMs } = props
  return (
    <LinkedServiceCard
      {...props}
      provider="garmin"
      waitingDetail={finishConnecting}
      lastErrorTitle="Not everything is coming in"
      connected={(link) => ({
        detail: joinFacts(
          link.lastCheckedAt
            ? `Garmin last sent something ${formatTimeAgo(link.lastCheckedAt, nowMs)}`
            : 'Nothing yet. Your first ride or night arrives the next time your Garmin syncs.',
          latestDayWords('latest night', link, nowMs),
        ),
      })}
    />
  )
}
