import type { ReactNode } from 'react'
import type { Integration } from '#core/contract/records/integration-records.ts'
import { capitalize } from '#core/words/phrases.ts'
import { Button } from '../../../kit/Button.tsx'
import { Notice } from '../../../kit/Notice.tsx'
import { type CardIdentity, type CardStatus, IntegrationCard } from '../cards/IntegrationCard.tsx'
import { ProblemNotice } from '../cards/ProblemNotice.tsx'

/** What the card of every service is given. */
export interface ServiceCardProps {
  /** Nothing while the service is not connected. */
  readonly integration: Integration | undefined
  /** The connections are not known yet. */
  readonly loading?: boolean
  /** The rider is in their browser, to grant access there. */
  readonly waiting?: boolean
  readonly pending?: 'connect' | 'check' | 'autoUpload' | 'side' | undefined
  readonly error?: string | undefined
  readonly nowMs: number
  readonly onConnect: () => void
  readonly onCancelWaiting?: () => void
  readonly onDisconnect: () => void
}

interface LinkedServiceCardProps extends ServiceCardProps {
  readonly service: CardIdentity
  readonly waitingDetail?: string
  readonly notConnected?: string
  /** What became of a link that the service has ended, when the server says no more. */
  readonly revoked: string
  readonly connectLabel?: string
  readonly reconnectLabel?: string
  readonly connected: (integration: Integration) => {
    readonly status: CardStatus
    readonly detail: string
    readonly actions?: ReactNode
    /** Before what went wrong. */
    readonly lead?: ReactNode
    readonly body?: ReactNode
  }
}

/** A service in any of its states: not connected, waited for, connected, or refused by the service. */
export function LinkedServiceCard(props: LinkedServiceCardProps) {
  const { integration, service, loading, waiting, pending, onConnect, onDisconnect } = props
  const { connectLabel = 'Connect', reconnectLabel = 'Reconnect' } = props
  const problem = <ProblemNotice error={props.error} />
  const connect = (label: string) => (
    <Button loading={pending === 'connect'} onClick={onConnect}>
      {label}
    </Button>
  )
  const disconnect = (alone = false) => (
    <Button {...(alone ? {} : ({ variant: 'ghost', flush: 'end' } as const))} onClick={onDisconnect}>
      Disconnect
    </Button>
  )

  if (waiting) {
    return (
      <IntegrationCard
        {...service}
        status={{ tone: 'working', label: `Waiting for ${service.name}…` }}
        detail={
          props.waitingDetail ?? 'Finish in your browser, then come back. The link works for ten minutes.'
        }
        actions={<Button onClick={props.onCancelWaiting}>Cancel</Button>}
      >
        {problem}
      </IntegrationCard>
    )
  }
  if (!integration) {
    return (
      <IntegrationCard
        {...service}
        loading={loading}
        detail={props.notConnected ?? 'Not connected'}
        actions={connect(connectLabel)}
      >
        {problem}
      </IntegrationCard>
    )
  }
  if (integration.revokedAt) {
    return (
      <IntegrationCard
        {...service}
        status={{ tone: 'problem', label: '⚠ Reconnect needed' }}
        detail={integration.lastError ?? props.revoked}
        actions={
          <>
            {connect(reconnectLabel)}
            {disconnect()}
          </>
        }
      >
        {problem}
      </IntegrationCard>
    )
  }
  const { status, detail, actions, lead, body } = props.connected(integration)
  return (
    <IntegrationCard
      {...service}
      status={status}
      // most begin with the rider's name there, which stays as it is written
      detail={integration.athleteName ? detail : capitalize(detail)}
      actions={
        <>
          {actions}
          {disconnect(!actions)}
        </>
      }
    >
      {lead}
      {problem}
      {body}
    </IntegrationCard>
  )
}

/** What the server could not do with a connected service. */
export function LastErrorNotice(props: { readonly title?: string; readonly error: string | undefined }) {
  const { title = 'The last check didn’t work', error } = props
  if (!error) return null
  return (
    <Notice tone="warning" title={title}>
      {error}
    </Notice>
  )
}

export function CheckNowButton(props: {
  readonly checking: boolean
  readonly disabled?: boolean
  readonly onCheck: () => void
}) {
  return (
    <Button loading={props.checking} disabled={props.disabled ?? false} onClick={props.onCheck}>
      Check now
    </Button>
  )
}
