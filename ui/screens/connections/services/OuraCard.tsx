import { isFetchingFirst } from '../connected-services.ts'
import { checkedDetail, latestDayWords } from './connected-words.ts'
import { LinkedServiceCard, type ServiceCardProps } from './LinkedServiceCard.tsx'

export function OuraCard(props: ServiceCardProps) {
  const { nowMs } = props
  return (
    <LinkedServiceCard
      {...props}
      provider="oura"
      connected={(link) => ({
        working: isFetchingFirst(link) && 'Loading your nights…',
        detail: checkedDetail(link, nowMs, latestDayWords('newest night', link, nowMs)),
      })}
    />
  )
}
