import type { Integration, IntegrationProvider } from '#core/contract/records/integration-records.ts'
import { isSleepTracker } from '#core/nights/sleep-trackers.ts'
import { Button } from '../../../kit/Button.tsx'
import { LinkButton } from '../../../kit/LinkButton.tsx'
import { Notice } from '../../../kit/Notice.tsx'
import { Text } from '../../../kit/Text.tsx'
import { useWay } from '../../../parts/way/way.ts'
import type { ConnectionQuestion } from '../ConnectionDialogs.tsx'
import { IntegrationCard, type IntegrationCardProps } from '../cards/IntegrationCard.tsx'
import { ProblemNotice } from '../cards/ProblemNotice.tsx'
import { type ConnectedService, connectedServices, isFetchingFirst, offers } from '../connected-services.ts'
import type { Connections } from '../use-connections.ts'
import { connectedDetail, connectedStatus, quietSince } from './connected-words.ts'
import { StravaSettings } from './StravaSettings.tsx'

interface ServiceCardProps {
  readonly provider: IntegrationProvider
  readonly connections: Connections
  readonly nowMs: number
  readonly onAsk: (question: ConnectionQuestion) => void
}

/** A service in any of its states: not connected, waited for, connected, or refused by the service. */
export function ServiceCard(props: ServiceCardProps) {
  const { provider, connections, nowMs } = props
  const { name, mark, brand, summary }: ConnectedService = connectedServices[provider]
  const { integration, waiting, error } = connections.stateOf(provider)
  const link = waiting || integration?.revokedAt ? undefined : integration
  return (
    <IntegrationCard
      {...(link ? connectedFace(props, link) : unconnectedFace(props))}
      id={provider.replace('_', '-')}
      name={name}
      mark={mark}
      brand={brand}
      summary={summary}
      loading={connections.list === undefined}
    >
      {link && <NightsLink provider={provider} />}
      <ProblemNotice error={error} />
      {link && provider !== 'strava' && link.lastError && (
        <Notice
          tone="warning"
          title={provider === 'garmin' ? 'Not everything is coming in' : 'The last check didn’t work'}
        >
          {link.lastError}
        </Notice>
      )}
      {link && provider === 'strava' && <StravaSettings link={link} connections={connections} />}
      {link && quietSince(link, nowMs) && (
        <Text size="small" tone="soft">
          Is the Pod switched on, and its membership active? Nights arrive once the Pod records them.
        </Text>
      )}
    </IntegrationCard>
  )
}

type Face = Pick<IntegrationCardProps, 'status' | 'detail' | 'actions'>

function unconnectedFace({ provider, connections, onAsk }: ServiceCardProps): Face {
  const { name, notConnected = 'Not connected', revoked }: ConnectedService = connectedServices[provider]
  const { integration, waiting, pending } = connections.stateOf(provider)
  if (waiting && offers(provider, 'link')) {
    return {
      status: { tone: 'working', label: `Waiting for ${name}…` },
      detail:
        provider === 'wahoo' || provider === 'garmin'
          ? 'Finish connecting in your browser, then come back here. You have ten minutes.'
          : 'Finish in your browser, then come back. The link works for ten minutes.',
      actions: <Button onClick={connections.links[provider].cancel}>Cancel</Button>,
    }
  }
  const connect = (
    <Button
      loading={pending === 'connect'}
      onClick={() => {
        if (offers(provider, 'link')) void connections.links[provider].connect()
        else if (offers(provider, 'signIn')) onAsk({ ask: 'signIn', provider })
      }}
    >
      {provider === 'strava' ? 'Connect with Strava' : integration ? 'Reconnect' : 'Connect'}
    </Button>
  )
  if (!integration) return { detail: notConnected, actions: connect }
  return {
    status: { tone: 'problem', label: '⚠ Reconnect needed' },
    // of Strava, the server's words are about the import alone
    detail: (provider !== 'strava' && integration.lastError) || revoked,
    actions: (
      <>
        {connect}
        <Button variant="ghost" flush="end" onClick={() => onAsk({ ask: 'disconnect', provider })}>
          Disconnect
        </Button>
      </>
    ),
  }
}

function connectedFace({ provider, connections, nowMs, onAsk }: ServiceCardProps, link: Integration): Face {
  const { pending } = connections.stateOf(provider)
  const isChecking = pending === 'check'
  const canCheck = offers(provider, 'check')
  return {
    status: isChecking
      ? { tone: 'working', label: `Checking ${connectedServices[provider].name}…` }
      : connectedStatus(link, nowMs),
    detail: connectedDetail(link, nowMs),
    actions: (
      <>
        {canCheck && (
          <Button
            loading={isChecking}
            disabled={isFetchingFirst(link)}
            onClick={() => connections.check(provider)}
          >
            Check now
          </Button>
        )}
        {provider === 'sleep_number' && (
          <Button variant="ghost" loading={pending === 'side'} onClick={() => onAsk({ ask: 'side' })}>
            Change side
          </Button>
        )}
        <Button
          {...(canCheck ? ({ variant: 'ghost', flush: 'end' } as const) : {})}
          onClick={() => onAsk({ ask: 'disconnect', provider })}
        >
          Disconnect
        </Button>
      </>
    ),
  }
}

function NightsLink({ provider }: Pick<ServiceCardProps, 'provider'>) {
  const way = useWay()
  const open = isSleepTracker(provider) && way.to({ screen: 'health', tracker: provider })
  if (!open) return null
  return (
    <div>
      <LinkButton onClick={open}>See {connectedServices[provider].name}’s nights</LinkButton>
    </div>
  )
}
