import type { ReactNode } from 'react'
import type { Integration, IntegrationProvider } from '#core/contract/records/integration-records.ts'
import { Button } from '../../../kit/Button.tsx'
import { LinkButton } from '../../../kit/LinkButton.tsx'
import { Notice } from '../../../kit/Notice.tsx'
import { IntegrationCard, type IntegrationCardProps } from '../cards/IntegrationCard.tsx'
import { ProblemNotice } from '../cards/ProblemNotice.tsx'
import { type ConnectedService, connectedServices, isFetchingFirst } from '../connected-services.ts'
import type { ServiceState } from '../use-connections.ts'

/** What the card of every service is given. */
export interface ServiceCardProps extends ServiceState {
  /** The connections are not known yet. */
  readonly loading?: boolean
  readonly nowMs: number
  readonly onConnect: () => void
  readonly onCancelWaiting: () => void
  readonly onCheck?: (() => void) | undefined
  readonly onOpenNights?: (() => void) | undefined
  readonly onDisconnect: () => void
}

interface LinkedServiceCardProps extends ServiceCardProps {
  readonly provider: IntegrationProvider
  readonly waitingDetail?: string
  readonly connectLabel?: string
  /** Over what the server says of a failure; false where that is about a part of the service alone. */
  readonly lastErrorTitle?: string | false
  readonly connected: (link: Integration) => {
    /** In place of the sign that all is well. */
    readonly working?: string | false | undefined
    readonly detail: string
    readonly actions?: ReactNode
    readonly body?: ReactNode
  }
}

/** A service in any of its states: not connected, waited for, connected, or refused by the service. */
export function LinkedServiceCard(props: LinkedServiceCardProps) {
  const { provider, integration, waiting, lastErrorTitle = 'The last check didn’t work' } = props
  const { name, mark, brand, summary }: ConnectedService = connectedServices[provider]
  const link = waiting || integration?.revokedAt ? undefined : integration
  const { body, ...face } = link ? connectedFace(props, link) : unconnectedFace(props)
  return (
    <IntegrationCard
      {...face}
      id={provider.replace('_', '-')}
      name={name}
      mark={mark}
      brand={brand}
      summary={summary}
      loading={props.loading}
    >
      {link && props.onOpenNights && (
        <div>
          <LinkButton onClick={props.onOpenNights}>See {name}’s nights</LinkButton>
        </div>
      )}
      <ProblemNotice error={props.error} />
      {lastErrorTitle && link?.lastError && (
        <Notice tone="warning" title={lastErrorTitle}>
          {link.lastError}
        </Notice>
      )}
      {body}
    </IntegrationCard>
  )
}

type Face = Pick<IntegrationCardProps, 'status' | 'detail' | 'actions'> & { readonly body?: ReactNode }

function unconnectedFace(props: LinkedServiceCardProps): Face {
  const { provider, integration, connectLabel = integration ? 'Reconnect' : 'Connect' } = props
  const { name, notConnected = 'Not connected', revoked }: ConnectedService = connectedServices[provider]
  if (props.waiting) {
    return {
      status: { tone: 'working', label: `Waiting for ${name}…` },
      detail:
        props.waitingDetail ?? 'Finish in your browser, then come back. The link works for ten minutes.',
      actions: <Button onClick={props.onCancelWaiting}>Cancel</Button>,
    }
  }
  const connect = (
    <Button loading={props.pending === 'connect'} onClick={props.onConnect}>
      {connectLabel}
    </Button>
  )
  if (!integration) return { detail: notConnected, actions: connect }
  return {
    status: { tone: 'problem', label: '⚠ Reconnect needed' },
    detail: (props.lastErrorTitle !== false && integration.lastError) || revoked,
    actions: (
      <>
        {connect}
        <Button variant="ghost" flush="end" onClick={props.onDisconnect}>
          Disconnect
        </Button>
      </>
    ),
  }
}

function connectedFace(props: LinkedServiceCardProps, link: Integration): Face {
  const { provider, pending, onCheck, onDisconnect } = props
  const isChecking = pending === 'check'
  const { working, detail, actions, body } = props.connected(link)
  const label = isChecking ? `Checking ${connectedServices[provider].name}…` : working
  return {
    status: label ? { tone: 'working', label } : { tone: 'settled', label: '✓ Connected' },
    detail,
    actions: (
      <>
        {onCheck && (
          <Button loading={isChecking} disabled={isFetchingFirst(link)} onClick={onCheck}>
            Check now
          </Button>
        )}
        {actions}
        <Button {...(onCheck ? ({ variant: 'ghost', flush: 'end' } as const) : {})} onClick={onDisconnect}>
          Disconnect
        </Button>
      </>
    ),
    body,
  }
}
