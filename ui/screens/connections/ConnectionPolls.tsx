import { PollEvery } from '../../kit/PollEvery.tsx'
import { isFetchingFirst } from './connected-services.ts'
import { IntegrationLinkPoll } from './IntegrationLinkPoll.tsx'
import type { Connections } from './use-connections.ts'

const firstDataMs = 10_000
const anyChangeMs = 60_000

/** Draws nothing: follows what the server does for the rider until it is done. */
export function ConnectionPolls({ connections }: { readonly connections: Connections }) {
  const { links, find, poll, syncNow } = connections
  const first = (['strava', 'wahoo', 'oura'] as const).filter((provider) => {
    const link = find(provider)
    return link && isFetchingFirst(link) && !links[provider].waiting
  })
  return (
    <>
      {/* the rider may have left this screen while they linked a service in their browser */}
      <PollEvery everyMs={anyChangeMs} onPoll={poll} />
      {Object.entries(links).map(([provider, link]) => (
        <IntegrationLinkPoll key={provider} link={link} />
      ))}
      {first.map((provider) => (
        <PollEvery
          key={provider}
          everyMs={firstDataMs}
          onPoll={async () => {
            await links[provider].poll()
            // the rides come in one after another
            if (provider === 'wahoo') syncNow()
          }}
        />
      ))}
    </>
  )
}
