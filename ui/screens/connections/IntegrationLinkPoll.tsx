import { PollEvery } from '../../kit/PollEvery.tsx'
import type { IntegrationLink } from './use-integration-link.ts'

/** Draws nothing: asks for the link as long as it is waited for. */
export function IntegrationLinkPoll({ link }: { readonly link: IntegrationLink }) {
  if (!link.waiting) return null
  return (
    <PollEvery
      everyMs={5_000}
      until={link.until}
      onPoll={link.poll}
      onExpired={async () => {
        // access may have been granted in the last minute
        await link.poll()
        link.cancel()
      }}
    />
  )
}
