import { errorMessageOf } from '#core/base/errors.ts'
import { observable, type ReadableValue } from '#core/base/observable-value.ts'
import type { Integration, IntegrationProvider } from '#core/contract/records/integration-records.ts'

/** The rider's connections, as the server knows them and as they were changed here since. */
export interface IntegrationsList {
  readonly state: ReadableValue<IntegrationsState>
  load(): Promise<void>
  /** As `load`, but once there is a list a failure changes nothing. Answers nothing then. */
  poll(): Promise<readonly Integration[] | undefined>
  put(integration: Integration): void
  remove(provider: IntegrationProvider): void
}

export interface IntegrationsState {
  /** Nothing until it is loaded once. */
  readonly list?: readonly Integration[] | undefined
  /** Why it could not be loaded last. */
  readonly failure?: string | undefined
}

export function createIntegrationsList(read: () => Promise<readonly Integration[]>): IntegrationsList {
  const state = observable<IntegrationsState>({})
  let changes = 0
  let questions = 0

  const ask = async (): Promise<readonly Integration[] | undefined> => {
    questions += 1
    const [question, changesBefore] = [questions, changes]
    const list = await read().catch((error: unknown) => {
      if (question === questions) throw error
    })
    if (question !== questions || !list) return undefined
    // an answer from before a change would bring back what the rider has just ended
    if (changes !== changesBefore) return ask()
    state.set({ list })
    return list
  }
  const edit = (provider: IntegrationProvider, next: readonly Integration[]) => {
    changes += 1
    const { list = [], failure } = state.get()
    state.set({ list: [...list.filter((known) => known.provider !== provider), ...next], failure })
  }
  const fail = (error: unknown) => state.set({ ...state.get(), failure: errorMessageOf(error) })
  return {
    state,
    async load() {
      await ask().catch(fail)
    },
    async poll() {
      try {
        return await ask()
      } catch (error) {
        // it may have taken the place of the first question
        if (!state.get().list) fail(error)
        return undefined
      }
    },
    put: (integration) => edit(integration.provider, [integration]),
    remove: (provider) => edit(provider, []),
  }
}
