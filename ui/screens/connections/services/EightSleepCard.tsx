import { daysBetween, localDateOf } from '#core/base/days.ts'
import { Text } from '../../../kit/Text.tsx'
import { checkedDetail, latestDayWords } from './connected-words.ts'
import { LinkedServiceCard, type ServiceCardProps } from './LinkedServiceCard.tsx'

/** Longer than a weekend away. */
const quietAfterDays = 3

export function EightSleepCard(props: ServiceCardProps) {
  const { nowMs } = props
  return (
    <LinkedServiceCard
      {...props}
      provider="eight_sleep"
      connected={(link) => {
        const { latestDay } = link
        const isQuiet = latestDay && daysBetween(latestDay, localDateOf(nowMs)) > quietAfterDays
        return {
          working: isQuiet && latestDayWords('No new nights since', link, nowMs),
          detail: checkedDetail(link, nowMs, 'checks every 15 minutes'),
          body: isQuiet && (
            <Text size="small" tone="soft">
              Is the Pod switched on, and its membership active? Nights arrive once the Pod records them.
            </Text>
          ),
        }
      }}
    />
  )
}
