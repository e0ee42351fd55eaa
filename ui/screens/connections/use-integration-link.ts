import { useState } from 'react'
import type { Integration, LinkAnswer } from '#core/contract/records/integration-records.ts'
import type { OperationSpec } from '../../kit/operations/run-operation.ts'
import type { OperationRunner } from '../../kit/operations/use-operations.ts'
import { usePlatform } from '../../parts/services/use-platform.tsx'

export interface IntegrationLinkOptions<Key extends string>
  extends Pick<OperationSpec<Key>, 'key' | 'errorSlot' | 'operation' | 'failure'> {
  readonly provider: Integration['provider']
  /** Asks the server for the address at which the rider grants access. */
  readonly link: () => Promise<LinkAnswer>
  readonly actions: OperationRunner<Key>
  /** Hears every list that a poll reads. */
  readonly setList?: (list: readonly Integration[]) => void
  readonly onPolled?: (integration: Integration | undefined) => void
}

/** A service that the rider links in their browser, and how long it is waited for. */
export interface IntegrationLink {
  /** When the link runs out, in epoch milliseconds; nothing while none is waited for. */
  readonly until: number | undefined
  readonly waiting: boolean
  connect(): Promise<void>
  /** Asks whether access was granted; the screen does so while it waits (`PollEvery`). */
  poll(): Promise<void>
  cancel(): void
}

export function useIntegrationLink<Key extends string>({
  provider,
  link,
  actions,
  setList,
  onPolled,
  ...operation
}: IntegrationLinkOptions<Key>): IntegrationLink {
  const { integrations, links } = usePlatform()
  const [until, setUntil] = useState<number>()
  return {
    until,
    waiting: until !== undefined,
    async connect() {
      const asked = await actions.run(operation, async () => {
        const { url, expiresAt } = await link()
        await links.open(url)
        return Date.parse(expiresAt)
      })
      if (asked.ok) setUntil(asked.value)
    },
    async poll() {
      // the next poll asks again
      const list = await integrations.list().catch(() => undefined)
      if (!list) return
      setList?.(list)
      const found = list.find((integration) => integration.provider === provider)
      if (found && !found.revokedAt) setUntil(undefined)
      onPolled?.(found)
    },
    cancel: () => setUntil(undefined),
  }
}
