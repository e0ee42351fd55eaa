import { useState } from 'react'
import type { Integration, LinkAnswer } from '#core/contract/records/integration-records.ts'
import type { OperationSpec } from '../../kit/operations/run-operation.ts'
import type { OperationRunner } from '../../kit/operations/use-operations.ts'
import { usePlatform } from '../../parts/services/use-platform.tsx'

interface IntegrationLinkOptions<Key extends string>
  extends Pick<OperationSpec<Key>, 'key' | 'errorSlot' | 'operation' | 'failure'> {
  readonly provider: Integration['provider']
  /** Asks the server for the address at which the rider grants access. */
  readonly link: () => Promise<LinkAnswer>
  readonly actions: OperationRunner<Key>
  /** For a screen that keeps the list: asks for it there. Answers nothing when that failed. */
  readonly ask?: () => Promise<readonly Integration[] | undefined>
  readonly onPolled?: (integration: Integration | undefined) => void
}

/** A service that the rider links in their browser, and how long it is waited for. */
export interface IntegrationLink {
  /** When the link runs out, in epoch milliseconds; nothing while none is waited for. */
  readonly until: number | undefined
  readonly waiting: boolean
  connect(): Promise<void>
  /** Asks whether access was granted. `IntegrationLinkPoll` does so while it is waited for. */
  poll(): Promise<void>
  cancel(): void
}

export function useIntegrationLink<Key extends string>({
  provider,
  link,
  actions,
  ask,
  onPolled,
  ...operation
}: IntegrationLinkOptions<Key>): IntegrationLink {
  const { integrations, links } = usePlatform()
  const [until, setUntil] = useState<number>()
  const askForList = ask ?? (() => integrations.list().catch(() => undefined))
  return {
    until,
    waiting: until !== undefined,
    async connect() {
      const reserved = links.reserve?.()
      const asked = await actions.run(operation, async () => {
        const { url, expiresAt } = await link()
        if (reserved) reserved.go(url)
        else await links.open(url)
        return Date.parse(expiresAt)
      })
      if (asked.ok) setUntil(asked.value)
      else reserved?.abandon()
    },
    async poll() {
      // the next poll asks again
      const list = await askForList()
      if (!list) return
      const found = list.find((integration) => integration.provider === provider)
      if (found && !found.revokedAt) setUntil(undefined)
      onPolled?.(found)
    },
    // never the link of a second try, made in the meantime
    cancel: () => setUntil((latest) => (latest === until ? undefined : latest)),
  }
}
