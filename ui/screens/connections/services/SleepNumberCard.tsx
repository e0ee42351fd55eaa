import { Button } from '../../../kit/Button.tsx'
import { checkedDetail, latestDayWords } from './connected-words.ts'
import { LinkedServiceCard, type ServiceCardProps } from './LinkedServiceCard.tsx'

interface SleepNumberCardProps extends ServiceCardProps {
  readonly onChangeSide: () => void
}

export function SleepNumberCard({ onChangeSide, ...props }: SleepNumberCardProps) {
  const { nowMs, pending } = props
  return (
    <LinkedServiceCard
      {...props}
      provider="sleep_number"
      connected={(link) => ({
        detail: checkedDetail(
          link,
          nowMs,
          latestDayWords('nights up to', link, nowMs) ?? 'nights arrive each morning',
        ),
        actions: (
          <Button variant="ghost" loading={pending === 'side'} onClick={onChangeSide}>
            Change side
          </Button>
        ),
      })}
    />
  )
}
