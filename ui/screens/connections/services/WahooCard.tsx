import { formatShortDate } from '#core/base/day-words.ts'
import { localDateOf } from '#core/base/days.ts'
import { joinFacts } from '#core/words/phrases.ts'
import { formatTimeAgo } from '#core/words/time-ago.ts'
import {
  CheckNowButton,
  LastErrorNotice,
  LinkedServiceCard,
  type ServiceCardProps,
} from './LinkedServiceCard.tsx'

interface WahooCardProps extends ServiceCardProps {
  readonly onCheck: () => void
}

const wahoo = {
  id: 'wahoo',
  name: 'Wahoo',
  mark: 'W',
  brand: 'wahoo',
  summary: 'Brings in the rides your ELEMNT and the Wahoo app record, as soon as Wahoo has them.',
} as const

export function WahooCard({ onCheck, ...state }: WahooCardProps) {
  const { nowMs, pending } = state
  const isChecking = pending === 'check'
  return (
    <LinkedServiceCard
      {...state}
      service={wahoo}
      waitingDetail="Finish connecting in your browser, then come back here. You have ten minutes."
      revoked="Wahoo stopped letting Ormelo get your rides. Connect again to bring new ones in."
      connected={({ athleteName, lastCheckedAt, latestDay, historyReadAt, lastError }) => ({
        status: isChecking
          ? { tone: 'working', label: 'Checking Wahoo…' }
          : historyReadAt
            ? { tone: 'settled', label: '✓ Connected' }
            : { tone: 'working', label: 'Bringing your rides in…' },
        detail: joinFacts(
          athleteName,
          lastCheckedAt && `checked ${formatTimeAgo(lastCheckedAt, nowMs)}`,
          latestDay && `newest ride ${formatShortDate(latestDay, localDateOf(nowMs))}`,
        ),
        actions: <CheckNowButton checking={isChecking} disabled={!historyReadAt} onCheck={onCheck} />,
        body: <LastErrorNotice error={lastError} />,
      })}
    />
  )
}
