import { PollEvery } from '../../kit/PollEvery.tsx'
import { IntegrationLinkPoll } from './IntegrationLinkPoll.tsx'
import type { Connections } from './use-connections.ts'

const firstDataMs = 10_000
const anyChangeMs = 60_000

/** Draws nothing: follows what the server does for the rider until it is done. */
export function ConnectionPolls({ connections }: { readonly connections: Connections }) {
  const { links, find, poll, syncNow } = connections
  const { strava, wahoo, garmin, oura } = links
  const [stravaLink, wahooLink, ouraLink] = (['strava', 'wahoo', 'oura'] as const).map((provider) => {
    const found = find(provider)
    return found && !found.revokedAt && !links[provider].waiting ? found : undefined
  })
  const isFirstCheck = stravaLink?.canImport && !stravaLink.lastCheckedAt && !stravaLink.lastError
  return (
    <>
      {/* the rider may have left this screen while they linked a service in their browser */}
      <PollEvery everyMs={anyChangeMs} onPoll={poll} />
      {[strava, wahoo, garmin, oura].map((link, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: always these four
        <IntegrationLinkPoll key={index} link={link} />
      ))}
      {isFirstCheck && <PollEvery everyMs={firstDataMs} onPoll={strava.poll} />}
      {wahooLink && !wahooLink.historyReadAt && (
        <PollEvery
          everyMs={firstDataMs}
          onPoll={async () => {
            await wahoo.poll()
            // the rides come in one after another
            syncNow()
          }}
        />
      )}
      {ouraLink && !ouraLink.lastCheckedAt && <PollEvery everyMs={firstDataMs} onPoll={oura.poll} />}
    </>
  )
}
