import { instantOf } from '#core/base/days.ts'
import { errorMessageOf } from '#core/base/errors.ts'
import { present } from '#core/base/present.ts'
import type { Cancel, Clock } from '#core/base/scheduler.ts'
import { serialQueue } from '#core/base/serial-queue.ts'
import { recordOf } from '#core/base/unknown-values.ts'
import type { ServiceOf } from '#core/contract/account-calls.ts'
import { flag, nullable } from '#core/contract/records/fields.ts'
import type {
  FinishedSiteImport,
  ImportSiteId,
  SiteImportStatus,
} from '#core/contract/records/session-state.ts'
import { athleteSettings } from '#core/contract/settings/app-settings.ts'
import { accepted, type Setting, type SettingsAccess, setting } from '#core/contract/settings/setting.ts'
import type { SqlAccess } from '../../database/sql-access.ts'
import type { Log } from '../../log.ts'
import { openRideImport } from '../ride-import.ts'
import { type OpenSite, type SiteAccess, type SiteBounds, SiteError, type SitePlace } from './site-access.ts'
import { runSiteImport } from './site-run.ts'
import type { SiteRider, SiteSource } from './site-source.ts'
import { askStravaForArchive, readStravaAthleteId, type StravaSite } from './strava-site.ts'

/** Brings rides in from training sites, with the rider's own sign-in there. One import runs at a time. */
interface SiteImports extends ServiceOf<'import'> {
  /** New rides of the sites that the rider has brought in once. */
  runAutomatic(): Promise<void>
  startSchedule(): void
  /** Of all sites; what the rider chose for them stays. */
  forgetSignIns(): Promise<void>
  close(): Promise<void>
}

interface SiteImportsOptions {
  readonly db: SqlAccess
  readonly settings: SettingsAccess
  readonly sources: readonly SiteSource[]
  readonly strava: StravaSite
  readonly openSite: OpenSite
  /** Forgets the rider's sign-in there. */
  forgetSite(id: SiteId): Promise<void>
  emit(status: SiteImportStatus): void
  onRidesSaved(): void
  /** Tells our server that an archive is on its way. */
  stravaAsked(athleteId: string): Promise<void>
  /** Fetches what the rider's other computers brought in, or fails in words for the rider. */
  syncFirst(): Promise<void>
  /** Resolves when the process has time for a ride. */
  ready(signal: AbortSignal): Promise<void>
  readonly clock: Clock
  readonly log: Log
}

type SiteId = ImportSiteId | 'strava'

const firstAutomaticMs = 180_000
const automaticMs = 86_400_000
const pollMs = 2_000
const isBusy = 'An import is already running.'

/** What is kept of each site. */
const kept = {
  last: (id: ImportSiteId): Setting<FinishedSiteImport | null> =>
    setting(`import.last.${id}`, nullable(accepted(isFinished)), null),
  /** Null leaves it to the site. */
  auto: (id: SiteId): Setting<boolean | null> => setting(`import.auto.${id}`, nullable(flag), null),
  signedIn: (id: SiteId): Setting<boolean> => setting(`import.signedIn.${id}`, flag, false),
} as const

export function createSiteImports(options: SiteImportsOptions): SiteImports {
  const { db, settings, sources, strava, clock, log } = options
  const inTurn = serialQueue()
  const timers = new Set<Cancel>()
  let status: SiteImportStatus = { state: 'idle' }
  let running: { readonly stop: AbortController; readonly ended: Promise<void> } | undefined
  let showAt: ((bounds: SiteBounds) => Promise<void>) | undefined
  let bounds: SiteBounds | undefined
  const closing = new AbortController()

  const setStatus = (next: SiteImportStatus) => {
    // only once: the rider may have put the window elsewhere since
    const isNewSignIn = next.state === 'signing-in' && status.state !== 'signing-in'
    status = next
    options.emit(next)
    if (!isNewSignIn) return
    showSignIn().catch((error: unknown) => log('import: could not show the site', error))
  }
  /** A rider who is still signed in there never sees the site. */
  const showSignIn = async () => {
    if (status.state === 'signing-in' && bounds) await showAt?.(bounds)
  }
  const keep = async <T>(entry: Setting<T>, value: T) => {
    await settings.setSetting(entry, value).catch((error: unknown) => {
      log(`import: could not keep ${entry.key}`, error)
    })
  }
  const sourceOf = (id: ImportSiteId): SiteSource => {
    const source = sources.find((known) => known.id === id)
    if (!source) throw new Error('Unknown site.')
    return source
  }
  const siteRecordOf = async (id: ImportSiteId) =>
    (await settings.getSetting(athleteSettings.siteImports))[id] ?? {}
  /** One change after the other: all sites are one setting. */
  const changeSiteRecord = (id: ImportSiteId, change: Awaited<ReturnType<typeof siteRecordOf>>) =>
    inTurn(async () => {
      const all = await settings.getSetting(athleteSettings.siteImports)
      await settings.setSetting(athleteSettings.siteImports, { ...all, [id]: { ...all[id], ...change } })
    })

  const sleeper = (signal: AbortSignal) => (ms: number) =>
    new Promise<void>((resolve) => {
      const end = () => {
        cancel()
        timers.delete(cancel)
        signal.removeEventListener('abort', end)
        resolve()
      }
      const cancel = clock.scheduler.after(ms, end)
      timers.add(cancel)
      if (signal.aborted) end()
      else signal.addEventListener('abort', end)
    })

  /** Opens the site for one run, and lets go of it whatever becomes of the run. */
  const withSite = async <T>(
    place: SitePlace & { readonly id: SiteId },
    work: (site: SiteAccess & { hide(): Promise<void> }) => Promise<T>,
  ): Promise<T> => {
    if (running) throw new Error(isBusy)
    if (closing.signal.aborted) throw new Error('The account is closed.')
    const stop = new AbortController()
    let hasEnded = () => {}
    running = {
      stop,
      ended: new Promise((resolve) => {
        hasEnded = resolve
      }),
    }
    bounds = undefined
    try {
      const view = await options.openSite(place)
      // a window that the rider closes ends the run like a cancel does
      const closed = () => stop.abort()
      view.signal.addEventListener('abort', closed)
      if (view.signal.aborted) closed()
      showAt = view.show
      view.onHostChange((host) => {
        if (status.state === 'signing-in' && status.source === place.id) setStatus({ ...status, host })
      })
      const stopped = new Promise<never>((_, reject) => {
        stop.signal.addEventListener('abort', () => reject(new Error('Stopped.')))
      })
      stopped.catch(() => undefined)
      try {
        return await work({
          fetch: (address, request) => Promise.race([view.fetch(address, request), stopped]),
          signal: stop.signal,
          async hide() {
            showAt = undefined
            await view.hide()
          },
        })
      } finally {
        showAt = undefined
        view.signal.removeEventListener('abort', closed)
        await view.close().catch((error: unknown) => log('import: could not close the site', error))
      }
    } finally {
      running = undefined
      hasEnded()
    }
  }

  const start = async (id: ImportSiteId, quiet = false): Promise<FinishedSiteImport> => {
    if (running) throw new Error(isBusy)
    const source = sourceOf(id)
    if (!source.ready) throw new Error(`${source.name} import is not ready yet.`)
    const finished = await withSite(source, async (site) => {
      const synced = options.syncFirst()
      // told when the first ride is compared
      synced.catch((error: unknown) => {
        log('import: could not bring the account up to date first', error)
      })
      const { completedAt } = await siteRecordOf(id)
      const ended = await runSiteImport({
        source,
        site,
        quiet,
        lastCompleteAt: completedAt === undefined ? undefined : Date.parse(completedAt),
        async openImport(ftpHistory) {
          await synced
          const passDeletedSince = quiet ? instantOf(0) : undefined
          return openRideImport(db, { source: id, ftpHistory, passDeletedSince, now: clock.now })
        },
        onStatus: setStatus,
        async onSignedIn(rider) {
          await site.hide()
          await keep(kept.signedIn(id), true)
          await keepProfile(id, rider)
        },
        onSaved: options.onRidesSaved,
        ready: () => options.ready(site.signal),
        sleep: sleeper(site.signal),
        now: clock.now,
      })
      if (ended.state !== 'ready') options.onRidesSaved()
      await keep(kept.last(id), ended)
      if (ended.state === 'failed' && ended.kind === 'signed-out') await keep(kept.signedIn(id), false)
      if (ended.state === 'ready') {
        await changeSiteRecord(id, { completedAt: ended.finishedAt }).catch((error: unknown) => {
          log('import: could not note the complete import', error)
        })
      }
      return ended
    })
    // only now can the next one start
    setStatus(finished)
    return finished
  }

  const keepProfile = async (id: ImportSiteId, { ftpWatts, weightKg }: SiteRider) => {
    if (ftpWatts === undefined && weightKg === undefined) return
    try {
      const { profile } = await siteRecordOf(id)
      if (profile?.ftpWatts === ftpWatts && profile?.weightKg === weightKg) return
      await changeSiteRecord(id, {
        profile: present({ ftpWatts, weightKg, readAt: instantOf(clock.now()) }),
      })
    } catch (error) {
      log('import: could not keep the site’s FTP and weight', error)
    }
  }

  const isAutomatic = async ({ id, autoByDefault }: SiteSource) =>
    (await settings.getSetting(kept.auto(id))) ?? autoByDefault

  const cancel = async () => {
    const stopping = running
    stopping?.stop.abort()
    await stopping?.ended
  }

  const runAutomatic = async () => {
    await options.ready(closing.signal)
    for (const source of sources) {
      if (closing.signal.aborted || running) return
      const { completedAt } = await siteRecordOf(source.id)
      const isWanted =
        source.ready &&
        completedAt !== undefined &&
        (await isAutomatic(source)) &&
        (await settings.getSetting(kept.signedIn(source.id)))
      if (!isWanted) continue
      await start(source.id, true).catch((error: unknown) => {
        log(`import: the automatic import from ${source.name} did not start`, error)
      })
    }
  }
  const runAfter = (ms: number) => {
    if (closing.signal.aborted) return
    const cancelTimer = clock.scheduler.after(ms, () => {
      timers.delete(cancelTimer)
      runAutomatic()
        .catch((error: unknown) => log('import: the automatic imports failed', error))
        .then(() => runAfter(automaticMs))
    })
    timers.add(cancelTimer)
  }

  return {
    sources: () =>
      Promise.all(
        sources.map(async (source) => {
          const { id, name, ready } = source
          return present({
            id,
            name,
            ready,
            complete: (await siteRecordOf(id)).completedAt !== undefined,
            signedIn: await settings.getSetting(kept.signedIn(id)),
            auto: await isAutomatic(source),
            last: (await settings.getSetting(kept.last(id))) ?? undefined,
          })
        }),
      ),
    status: async () => status,
    start: (id) => start(id),
    cancel,
    async siteBounds(next) {
      bounds = next
      await showSignIn()
    },
    setAuto: (id, on) => settings.setSetting(kept.auto(id), on),
    async forget(id) {
      if ('source' in status && status.source === id) await cancel()
      await options.forgetSite(id)
      await keep(kept.signedIn(id), false)
      await keep(kept.auto(id), null)
    },
    async askStrava() {
      const ask = () =>
        withSite(strava, async (site) => {
          const sleep = sleeper(site.signal)
          try {
            let athleteId = await readStravaAthleteId(site, strava)
            if (!athleteId && !site.signal.aborted) setStatus({ state: 'signing-in', source: 'strava' })
            while (!athleteId) {
              await sleep(pollMs)
              if (site.signal.aborted) return { outcome: 'cancelled' } as const
              athleteId = await readStravaAthleteId(site, strava)
            }
            await site.hide()
            await keep(kept.signedIn('strava'), true)
            const outcome = await askStravaForArchive(site, strava)
            log(`import: asked Strava for the archive: ${outcome}`)
            if (outcome === 'asked') {
              // the archive comes all the same
              await options.stravaAsked(athleteId).catch((error: unknown) => {
                log('import: could not tell the server of the archive', error)
              })
            }
            return { outcome, athleteId }
          } catch (error) {
            if (site.signal.aborted) return { outcome: 'cancelled' } as const
            const isSignedOut = error instanceof SiteError && error.kind === 'signed-out'
            if (isSignedOut) await keep(kept.signedIn('strava'), false)
            log('import: asking Strava for the archive failed', error)
            throw new Error(errorMessageOf(error), { cause: error })
          }
        })
      if (running) throw new Error(isBusy)
      return ask().finally(() => setStatus({ state: 'idle' }))
    },
    stravaSignedIn: () => settings.getSetting(kept.signedIn('strava')),
    runAutomatic,
    async forgetSignIns() {
      await cancel()
      for (const { id } of [...sources, strava]) {
        await options.forgetSite(id).catch((error: unknown) => {
          log(`import: could not forget the ${id} sign-in`, error)
        })
        await keep(kept.signedIn(id), false)
      }
    },
    startSchedule: () => runAfter(firstAutomaticMs),
    async close() {
      closing.abort()
      await cancel()
      for (const cancelTimer of timers) cancelTimer()
      timers.clear()
    },
  }
}

const finishedStates: readonly unknown[] = ['ready', 'stopped', 'failed']

function isFinished(value: unknown): value is FinishedSiteImport {
  return finishedStates.includes(recordOf(value)?.state)
}
