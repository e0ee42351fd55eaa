import { useRef } from 'react'
import { errorMessageOf } from '#core/base/errors.ts'
import type { Integration, IntegrationProvider } from '#core/contract/records/integration-records.ts'
import { useLatestRequest } from '../../kit/hooks/use-latest-request.ts'
import { useStateWithLatest } from '../../kit/hooks/use-state-with-latest.ts'
import { usePlatform } from '../../parts/services/use-platform.tsx'

export interface IntegrationsList {
  /** Nothing until it is loaded once. */
  readonly list: readonly Integration[] | undefined
  /** Why it could not be loaded last. */
  readonly failure: string | undefined
  load(): Promise<void>
  /** As `load`, but a failure changes nothing. Answers nothing then. */
  poll(): Promise<readonly Integration[] | undefined>
  put(integration: Integration): void
  remove(provider: IntegrationProvider): void
}

interface ListState {
  readonly list?: readonly Integration[] | undefined
  readonly failure?: string | undefined
}

/** The rider's connections, as the server knows them and as they were changed here since. */
export function useIntegrationsList(): IntegrationsList {
  const { integrations } = usePlatform()
  const [state, change] = useStateWithLatest<ListState>({})
  const begin = useLatestRequest()
  const changes = useRef(0)

  const ask = async (): Promise<readonly Integration[] | undefined> => {
    const isReplaced = begin()
    const before = changes.current
    const list = await integrations.list()
    if (isReplaced()) return undefined
    // an answer from before a change would bring back what the rider has just ended
    if (before !== changes.current) return ask()
    change(() => ({ list }))
    return list
  }
  const edit = (provider: IntegrationProvider, next: readonly Integration[]) => {
    changes.current += 1
    change(({ list = [], failure }) => ({
      list: [...list.filter((known) => known.provider !== provider), ...next],
      failure,
    }))
  }
  return {
    list: state.list,
    failure: state.failure,
    async load() {
      try {
        await ask()
      } catch (error) {
        change(({ list }) => ({ list, failure: errorMessageOf(error) }))
      }
    },
    poll: () => ask().catch(() => undefined),
    put: (integration) => edit(integration.provider, [integration]),
    remove: (provider) => edit(provider, []),
  }
}
