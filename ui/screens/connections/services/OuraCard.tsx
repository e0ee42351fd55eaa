import { formatShortDate } from '#core/base/day-words.ts'
import { localDateOf } from '#core/base/days.ts'
import { joinFacts } from '#core/words/phrases.ts'
import { formatTimeAgo } from '#core/words/time-ago.ts'
import { LinkButton } from '../../../kit/LinkButton.tsx'
import {
  CheckNowButton,
  LastErrorNotice,
  LinkedServiceCard,
  type ServiceCardProps,
} from './LinkedServiceCard.tsx'

/** Of a service that sends nights. */
export interface NightsCardProps extends ServiceCardProps {
  readonly onCheck: () => void
  readonly onOpenNights: (() => void) | undefined
}

const oura = {
  id: 'oura',
  name: 'Oura',
  mark: 'O',
  summary:
    'Brings in your nights from your ring: sleep, heart rate, heart rate variability, breathing and readiness.',
} as const

export function OuraCard({ onCheck, onOpenNights, ...state }: NightsCardProps) {
  const { nowMs, pending } = state
  const isChecking = pending === 'check'
  return (
    <LinkedServiceCard
      {...state}
      service={oura}
      revoked="Oura stopped letting Ormelo get your data. Connect again to keep it coming."
      connected={({ athleteName, lastCheckedAt, latestDay, lastError }) => ({
        status: isChecking
          ? { tone: 'working', label: 'Checking Oura…' }
          : lastCheckedAt
            ? { tone: 'settled', label: '✓ Connected' }
            : { tone: 'working', label: 'Loading your nights…' },
        detail: joinFacts(
          athleteName,
          lastCheckedAt && `checked ${formatTimeAgo(lastCheckedAt, nowMs)}`,
          latestDay && `newest night ${formatShortDate(latestDay, localDateOf(nowMs))}`,
        ),
        actions: <CheckNowButton checking={isChecking} disabled={!lastCheckedAt} onCheck={onCheck} />,
        lead: <NightsLink name="Oura" onOpen={onOpenNights} />,
        body: <LastErrorNotice error={lastError} />,
      })}
    />
  )
}

export function NightsLink(props: { readonly name: string; readonly onOpen: (() => void) | undefined }) {
  if (!props.onOpen) return null
  return (
    <div>
      <LinkButton onClick={props.onOpen}>See {props.name}’s nights</LinkButton>
    </div>
  )
}
