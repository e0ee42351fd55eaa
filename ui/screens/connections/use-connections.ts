import { useState } from 'react'
import type { BedSide, Integration, IntegrationProvider } from '#core/contract/records/integration-records.ts'
import { useObservableValue } from '../../kit/hooks/use-observable-value.ts'
import { stripFailurePrefix } from '../../kit/operations/strip-failure-prefix.ts'
import { useOperations } from '../../kit/operations/use-operations.ts'
import { usePlatform } from '../../parts/services/use-platform.tsx'
import { cardFailure } from './cards/ProblemNotice.tsx'
import { connectedServices, offers, type ProviderWith } from './connected-services.ts'
import { createIntegrationsList, type IntegrationsList, type IntegrationsState } from './integrations-list.ts'
import type { TrackerSignIn } from './trackers/TrackerSignInDialog.tsx'
import { type IntegrationLink, useIntegrationLink } from './use-integration-link.ts'

type Key = 'signIn' | 'side' | 'autoUpload' | 'disconnect' | `${'connect' | 'check'}:${IntegrationProvider}`

export interface Connections extends IntegrationsState, Pick<IntegrationsList, 'load' | 'poll'> {
  readonly links: Readonly<Record<ProviderWith<'link'>, IntegrationLink>>
  find(provider: IntegrationProvider): Integration | undefined
  stateOf(provider: IntegrationProvider): ServiceState
  setAutoUpload(on: boolean): void
  check(provider: ProviderWith<'check'>): void
  /** All that a dialog shows of its operation, and the end of its error. */
  readonly dialogs: Readonly<Record<'signIn' | 'side' | 'disconnect', DialogState>>
  /** Each answers whether it worked. */
  signIn(provider: ProviderWith<'signIn'>, signIn: TrackerSignIn, side: BedSide | undefined): Promise<boolean>
  changeSide(side: BedSide): Promise<boolean>
  disconnect(provider: IntegrationProvider): Promise<boolean>
  syncNow(): void
}

export interface ServiceState {
  /** Nothing while the service is not connected. */
  readonly integration: Integration | undefined
  /** The rider is in their browser, to grant access there. */
  readonly waiting: boolean
  readonly pending: 'connect' | 'check' | 'autoUpload' | 'side' | undefined
  readonly error: string | undefined
}

interface DialogState {
  readonly busy: boolean
  readonly error: string | undefined
  clearError(): void
}

/** The rider's links to other services, and everything that can be done with them. */
export function useConnections(): Connections {
  const { integrations, nights, sync } = usePlatform()
  const actions = useOperations<Key>()
  const [known] = useState(() => createIntegrationsList(integrations.list))
  const { list, failure } = useObservableValue(known.state)
  const { put, remove, load, poll } = known

  const syncNow = () => {
    // the next sync by itself brings the same
    sync.syncNow().catch(() => {})
  }
  const find = (provider: IntegrationProvider) => list?.find((link) => link.provider === provider)
  const errorOf = (slot: Key) => {
    const error = actions.errorOf(slot)
    return error && stripFailurePrefix(error, cardFailure)
  }
  const run = async (
    spec: { key: Key; errorSlot?: Key; operation: string },
    work: () => Promise<Integration>,
  ) => {
    const result = await actions.run({ ...spec, failure: cardFailure }, work)
    if (result.ok) put(result.value)
    return result.ok
  }

  const linkOf = (provider: ProviderWith<'link'>) => ({
    provider,
    key: `connect:${provider}` as const,
    operation: connectedServices[provider].link,
    failure: cardFailure,
    link: integrations[connectedServices[provider].link],
    actions,
    ask: poll,
    onPolled(found: Integration | undefined) {
      // the server has the first rides or nights now
      if (found?.lastCheckedAt && (provider === 'strava' || provider === 'oura')) syncNow()
    },
  })
  const links = {
    strava: useIntegrationLink<Key>(linkOf('strava')),
    wahoo: useIntegrationLink<Key>(linkOf('wahoo')),
    garmin: useIntegrationLink<Key>(linkOf('garmin')),
    oura: useIntegrationLink<Key>(linkOf('oura')),
  }

  /** The marks of wrong nights belong to the half of the bed that was the rider's. */
  const countNightsAgain = async () => {
    const marks = await nights.corrections()
    const ofBed = marks.filter(({ provider }) => provider === 'sleep_number')
    await Promise.all(ofBed.map(({ provider, day }) => nights.countAgain(provider, day)))
  }
  const sideChanged = async (before: BedSide | undefined, side: BedSide | undefined) => {
    if (before && side && before !== side) {
      await countNightsAgain().catch((error: unknown) => {
        console.error('[ormelo:ui] could not take back the marks of wrong nights', error)
      })
    }
  }
  const dialog = (key: 'signIn' | 'side' | 'disconnect'): DialogState => ({
    busy: actions.isPending(key),
    error: errorOf(key),
    clearError: () => actions.dismiss(key),
  })

  return {
    list,
    failure,
    load,
    poll,
    links,
    find,
    stateOf(provider) {
      const pending = (['connect', 'check'] as const).find((what) => actions.isPending(`${what}:${provider}`))
      const isOther = provider === 'strava' ? 'autoUpload' : provider === 'sleep_number' ? 'side' : undefined
      return {
        integration: find(provider),
        waiting: offers(provider, 'link') && links[provider].waiting,
        pending: pending ?? (isOther && actions.isPending(isOther) ? isOther : undefined),
        error: errorOf(`connect:${provider}`),
      }
    },
    setAutoUpload: (on) =>
      void run({ key: 'autoUpload', errorSlot: 'connect:strava', operation: 'setAutoUpload' }, () =>
        integrations.setAutoUpload(on),
      ),
    async check(provider) {
      const operation = connectedServices[provider].check
      const spec = { key: `check:${provider}`, errorSlot: `connect:${provider}`, operation } as const
      if (!(await run(spec, () => integrations[operation]()))) await load()
      // new rides of Wahoo are fetched by the server's own sign
      else if (provider !== 'wahoo') syncNow()
    },
    dialogs: { signIn: dialog('signIn'), side: dialog('side'), disconnect: dialog('disconnect') },
    async signIn(provider, signIn, side) {
      const before = find(provider)?.bedSide
      const operation = connectedServices[provider].signIn
      const isDone = await run({ key: 'signIn', operation }, () =>
        provider === 'sleep_number' && side
          ? integrations.connectSleepNumber({ ...signIn, side })
          : integrations.connectEightSleep(signIn),
      )
      if (!isDone) return false
      if (provider === 'sleep_number') await sideChanged(before, side)
      syncNow()
      return true
    },
    async changeSide(side) {
      const before = find('sleep_number')?.bedSide
      const spec = { key: 'side', operation: 'setSleepNumberSide' } as const
      if (!(await run(spec, () => integrations.setSleepNumberSide(side)))) return false
      await sideChanged(before, side)
      syncNow()
      return true
    },
    async disconnect(provider) {
      const spec = { key: 'disconnect', operation: `disconnect:${provider}`, failure: cardFailure } as const
      const { ok } = await actions.run(spec, integrations[connectedServices[provider].disconnect])
      if (!ok) return false
      // what went wrong with the connection ended with it
      actions.dismiss(`connect:${provider}`)
      remove(provider)
      if (connectedServices[provider].sendsNights) syncNow()
      return true
    },
    syncNow,
  }
}
