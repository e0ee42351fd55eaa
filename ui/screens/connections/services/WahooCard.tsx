import { isFetchingFirst } from '../connected-services.ts'
import { checkedDetail, finishConnecting, latestDayWords } from './connected-words.ts'
import { LinkedServiceCard, type ServiceCardProps } from './LinkedServiceCard.tsx'

export function WahooCard(props: ServiceCardProps) {
  const { nowMs } = props
  return (
    <LinkedServiceCard
      {...props}
      provider="wahoo"
      waitingDetail={finishConnecting}
      connected={(link) => ({
        working: isFetchingFirst(link) && 'Bringing your rides in…',
        detail: checkedDetail(link, nowMs, latestDayWords('newest ride', link, nowMs)),
      })}
    />
  )
}
