import { type Instant, localDateOf } from '#core/base/days.ts'
import type { ServiceOf } from '#core/contract/account-calls.ts'
import { type ApiClient, ApiError } from '#core/contract/client/api-client.ts'
import type { SqlAccess } from '../database/sql-access.ts'
import { createWellnessDayStore } from '../nights/wellness-day-store.ts'
import { createRideExportReader } from '../rides/ride-exports.ts'

/** The rider's links to other services. Its operations are the page's calls of the same names. */
export type Integrations = ServiceOf<'integrations'>

interface IntegrationsOptions {
  readonly db: SqlAccess
  readonly api: ApiClient
  readonly syncNow: () => Promise<void>
  readonly now: () => Instant
}

/** A tracker is not asked again before this long. */
const checkEveryMs = 900_000

export function createIntegrations({ db, api, syncNow, now }: IntegrationsOptions): Integrations {
  const exports = createRideExportReader(db)
  const nights = createWellnessDayStore(db)
  const timeZone = () => Intl.DateTimeFormat().resolvedOptions().timeZone
  let refreshing: Promise<boolean> | undefined

  const refreshEightSleep = async () => {
    const link = (await api['integrations.list']()).find(({ provider }) => provider === 'eight_sleep')
    if (!link || link.revokedAt) return false
    if (link.latestDay && link.latestDay >= localDateOf(now())) return false
    if (link.lastCheckedAt && Date.parse(now()) - Date.parse(link.lastCheckedAt) < checkEveryMs) return false
    await api['integrations.eightSleep.check']()
    await syncNow()
    return true
  }
  /** The server says no more than that it is done. */
  const done = async (answer: Promise<unknown>) => void (await answer)

  return {
    list: () => api['integrations.list'](),
    linkStrava: () => api['integrations.strava.link'](),
    setAutoUpload: (autoUpload) => api['integrations.strava.update']({ body: { autoUpload } }),
    disconnectStrava: () => done(api['integrations.strava.disconnect']()),
    stravaArchive: async () => (await api['integrations.stravaArchive.get']()).archive,
    sendStravaArchiveLink: (url) => api['integrations.stravaArchive.link']({ body: { url } }),
    exportRide: (id) => api['rides.exportToStrava']({ params: { id } }),
    exportsOf: (rideId) => exports.forRide(rideId),
    connectEightSleep: (signIn) =>
      api['integrations.eightSleep.connect']({ body: { ...signIn, timeZone: timeZone() } }),
    checkEightSleep: () => api['integrations.eightSleep.check'](),
    refreshEightSleep: () => {
      refreshing ??= refreshEightSleep().finally(() => {
        refreshing = undefined
      })
      return refreshing
    },
    disconnectEightSleep: () => done(api['integrations.eightSleep.disconnect']()),
    linkWahoo: () => api['integrations.wahoo.link'](),
    checkWahoo: () => api['integrations.wahoo.check'](),
    disconnectWahoo: () => done(api['integrations.wahoo.disconnect']()),
    linkGarmin: () => api['integrations.garmin.link'](),
    disconnectGarmin: () => done(api['integrations.garmin.disconnect']()),
    linkOura: () => api['integrations.oura.link'](),
    checkOura: () => api['integrations.oura.check'](),
    disconnectOura: () => done(api['integrations.oura.disconnect']()),
    connectSleepNumber: (signIn) =>
      api['integrations.sleepNumber.connect']({ body: { ...signIn, timeZone: timeZone() } }),
    checkSleepNumber: () => api['integrations.sleepNumber.check'](),
    setSleepNumberSide: (side) => api['integrations.sleepNumber.side']({ body: { side } }),
    disconnectSleepNumber: () => done(api['integrations.sleepNumber.disconnect']()),
    wellness: (provider, count) => nights.recent(provider, count),
    wellnessDetail: (id) => api['wellness.get']({ params: { id } }).catch(detailFailure),
    assistants: () => api['assistants.list'](),
    disconnectAssistant: (id) => done(api['assistants.disconnect']({ params: { id } })),
  }
}

/** The night's own readings are here all the same. */
function detailFailure(error: unknown): never {
  if (!(error instanceof ApiError) || error.status !== 404) throw error
  throw new Error('Ormelo’s server has nothing more about this night.', { cause: error })
}
