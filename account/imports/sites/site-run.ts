import { instantOf } from '#core/base/days.ts'
import { errorMessageOf } from '#core/base/errors.ts'
import { present } from '#core/base/present.ts'
import type { FinishedSiteImport, SiteImportStatus } from '#core/contract/records/session-state.ts'
import { isPassingFailure } from '../passing-failure.ts'
import type { FtpOnDay, RideImport } from '../ride-import.ts'
import { type SiteAccess, SiteError } from './site-access.ts'
import type { ListedRide, RideFeedback, SiteRider, SiteSource } from './site-source.ts'

interface SiteRunOptions {
  readonly source: SiteSource
  readonly site: SiteAccess
  /** Nobody is there to sign in. */
  readonly quiet: boolean
  /** When the last whole import ended, in milliseconds since 1970. */
  readonly lastCompleteAt?: number | undefined
  openImport(ftpHistory: readonly FtpOnDay[] | undefined): Promise<RideImport>
  onStatus(status: SiteImportStatus): void
  onSignedIn(rider: SiteRider): Promise<void>
  /** Rides came in that screens don't show yet. */
  onSaved(): void
  /** Resolves when the process has time for a ride. */
  ready(): Promise<void>
  /** Ends early when the run does. */
  sleep(ms: number): Promise<void>
  readonly now: () => number
}

const times = {
  signInPollMs: 2_000,
  paceMs: 1_000,
  listingOverlapMs: 14 * 86_400_000,
  pauseMs: 60_000,
  unreachableWaitsMs: [5_000, 10_000, 15_000],
  signedOutGraceMs: 30_000,
  signedOutWaitMs: 5_000,
} as const
const quietTries = 5
const toleratedChanges = 3
const savedAtOnce = 25
/** A run that went on would count as complete, and the rides that it lost would never be asked for again. */
const notStored = 'Ormelo couldn’t store a ride. Check that the disk has free space, then try again.'

type Importing = Extract<SiteImportStatus, { readonly state: 'importing' }>

class Stopped extends Error {}

/** One import from a site, from the sign-in to the last ride. Every end is a status: it never fails. */
export async function runSiteImport(options: SiteRunOptions): Promise<FinishedSiteImport> {
  const { source, site, now, onStatus, sleep } = options
  const progress = { done: 0, total: 0 }
  const finished = () => ({ source: source.id, finishedAt: instantOf(now()) })
  const goOn = () => {
    if (site.signal.aborted) throw new Stopped()
  }
  const pace = () => sleep(times.paceMs)

  try {
    const rider = await waitForRider(options, goOn)
    await options.onSignedIn(rider)
    onStatus({ state: 'listing', source: source.id, found: 0 })
    const session = await options.openImport(rider.ftpHistory)
    const { rides, feedbackOnly, present: known, found } = await listRides(options, rider, session, goOn)

    progress.done = known
    progress.total = found
    const startedAt = instantOf(now())
    let reachedAt = rides[0]?.startedAt
    let unsaved = 0
    const status = (): Importing =>
      present({
        state: 'importing',
        source: source.id,
        ...progress,
        skipped: known,
        added: session.report().added,
        startedAt,
        reached: reachedAt === undefined ? undefined : instantOf(reachedAt).slice(0, 7),
      })
    const ask = <T>(request: () => Promise<T>) => withSiteRetry(request, { ...options, status, goOn })
    const readFeedback = async (ride: ListedRide): Promise<RideFeedback | undefined> => {
      if (!ride.hasFeedback || !source.feedback) return undefined
      try {
        return await ask(async () => source.feedback?.(site, rider, ride))
      } catch (error) {
        if (error instanceof SiteError && error.kind === 'changed') return undefined
        throw error
      } finally {
        await pace()
      }
    }
    const saved = () => {
      unsaved += 1
      if (unsaved % savedAtOnce === 0) options.onSaved()
    }

    onStatus(status())
    let changes = 0
    for (const ride of rides) {
      goOn()
      await options.ready()
      const told = await readFeedback(ride)
      goOn()
      const label = siteRideLabel(ride)
      const file = await ask(() => source.download(site, rider, ride)).catch((error: unknown) => {
        const isBad = error instanceof SiteError && error.kind === 'changed'
        changes += 1
        if (!isBad || changes >= toleratedChanges) throw error
        session.fail(label, error.message)
        return undefined
      })
      if (file) {
        changes = 0
        reachedAt = ride.startedAt ?? reachedAt
        const { sourceId, name, outdoor } = ride
        const { feedback: sourceFeedback, endedEarly } = told ?? {}
        const item = { bytes: file, label, sourceId, name, outdoor, sourceFeedback, endedEarly }
        const outcome = await session.add(present(item) as Parameters<RideImport['add']>[0])
        if (outcome.kind === 'failed' && isPassingFailure(outcome.error)) {
          throw new Error(notStored, { cause: outcome.error })
        }
        if (outcome.kind === 'added') saved()
        if (outcome.kind === 'present' && told) await addFeedback(session, ride, told)
      }
      progress.done += 1
      onStatus(status())
      await pace()
    }
    for (const ride of feedbackOnly) {
      goOn()
      const told = await readFeedback(ride)
      if (told && (await addFeedback(session, ride, told))) saved()
    }
    if (unsaved > 0) options.onSaved()
    const { added, present: presentWhileAdding, failed } = session.report()
    return { state: 'ready', ...finished(), added, present: presentWhileAdding + known, failed }
  } catch (error) {
    if (site.signal.aborted) return { state: 'stopped', ...finished(), ...progress }
    const kind = error instanceof SiteError ? error.kind : 'other'
    return { state: 'failed', ...finished(), ...progress, kind, message: errorMessageOf(error) }
  }
}

async function addFeedback(session: RideImport, ride: ListedRide, told: RideFeedback): Promise<boolean> {
  const id = await session.needsFeedback(ride.sourceId, ride.startedAt)
  return id !== undefined && session.addFeedback(id, told.feedback, told.endedEarly)
}

async function waitForRider(
  { source, site, quiet, onStatus, sleep }: SiteRunOptions,
  goOn: () => void,
): Promise<SiteRider> {
  for (let tries = 1; ; tries += 1) {
    goOn()
    // while another page is shown, the site can't even be asked
    const rider = await source.rider(site).catch((error: unknown) => {
      if (error instanceof SiteError && error.kind === 'changed') throw error
      return undefined
    })
    if (rider) return rider
    goOn()
    if (quiet && tries >= quietTries) throw new SiteError('The kept sign-in no longer works', 'signed-out')
    if (!quiet && tries === 1) onStatus({ state: 'signing-in', source: source.id })
    await sleep(times.signInPollMs)
  }
}

interface Listing {
  /** To be brought in. */
  readonly rides: readonly ListedRide[]
  /** Here already, but without what the rider said there. */
  readonly feedbackOnly: readonly ListedRide[]
  readonly present: number
  readonly found: number
}

async function listRides(
  { source, site, lastCompleteAt, onStatus, sleep }: SiteRunOptions,
  rider: SiteRider,
  session: RideImport,
  goOn: () => void,
): Promise<Listing> {
  const rides: ListedRide[] = []
  const feedbackOnly: ListedRide[] = []
  let [found, known] = [0, 0]
  for await (const page of source.list(site, rider)) {
    goOn()
    const [ridesBefore, feedbackBefore] = [rides.length, feedbackOnly.length]
    for (const ride of page) {
      const { sourceId, startedAt } = ride
      if (!(await session.has(sourceId, startedAt))) rides.push(ride)
      else {
        known += 1
        const isWanted = ride.hasFeedback && source.feedback
        if (isWanted && (await session.needsFeedback(sourceId, startedAt))) feedbackOnly.push(ride)
      }
    }
    found += page.length
    onStatus({ state: 'listing', source: source.id, found })
    const isKnown = rides.length === ridesBefore && feedbackOnly.length === feedbackBefore
    const oldest = page.at(-1)?.startedAt
    if (
      isKnown &&
      lastCompleteAt !== undefined &&
      oldest !== undefined &&
      page.every(({ startedAt }) => startedAt !== undefined) &&
      oldest < lastCompleteAt - times.listingOverlapMs
    ) {
      break
    }
    await sleep(times.paceMs)
  }
  goOn()
  return { rides, feedbackOnly, present: known, found }
}

interface RetryOptions extends Pick<SiteRunOptions, 'onStatus' | 'sleep' | 'now'> {
  status(): Importing
  goOn(): void
}

/** Sites ask for pauses, fail for a moment and lose a sign-in that comes back: none of that ends a long import. */
async function withSiteRetry<T>(
  request: () => Promise<T>,
  { status, goOn, onStatus, sleep, now }: RetryOptions,
): Promise<T> {
  let failures = 0
  let signedOutAt: number | undefined
  for (;;) {
    goOn()
    try {
      return await request()
    } catch (error) {
      goOn()
      if (!(error instanceof SiteError)) throw error
      if (error.kind === 'slow-down') {
        const pauseMs = error.retryAfterMs ?? times.pauseMs
        onStatus({ ...status(), pausedUntil: instantOf(now() + pauseMs) })
        await sleep(pauseMs)
        goOn()
        onStatus(status())
      } else if (error.kind === 'unreachable') {
        const waitMs = times.unreachableWaitsMs[failures]
        if (waitMs === undefined) throw error
        failures += 1
        await sleep(waitMs)
      } else if (error.kind === 'signed-out') {
        signedOutAt ??= now()
        if (now() - signedOutAt >= times.signedOutGraceMs) throw error
        await sleep(times.signedOutWaitMs)
      } else throw error
    }
  }
}

function siteRideLabel({ sourceId, startedAt, name }: ListedRide): string {
  const day = startedAt === undefined ? undefined : instantOf(startedAt).slice(0, 10)
  return [day, name].filter((part) => part !== undefined).join(' · ') || sourceId
}
