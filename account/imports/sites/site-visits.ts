import type { Scheduler } from '#core/base/scheduler.ts'
import type { Log } from '../../log.ts'
import { sleep } from '../sleep.ts'
import type { OpenSite, SiteAccess, SiteBounds, SitePlace } from './site-access.ts'

/** A site that is open for one run, whose requests and waits end with it. */
export interface VisitedSite extends SiteAccess {
  sleep(ms: number): Promise<void>
  /** The rider is signed in: the page goes on unseen. */
  hide(): Promise<void>
}

/** Opens sites, one at a time. */
interface SiteVisits {
  /** Of this site, or of any. */
  isUnderWay(id?: string): boolean
  /** Opens the site for one run, and lets go of it whatever becomes of the run. */
  visit<T>(place: SitePlace, run: (site: VisitedSite) => Promise<T>): Promise<T>
  /** Where the site is to stand once it is shown. */
  setBounds(bounds: SiteBounds): void
  show(): Promise<void>
  /** Resolves when the run under way has ended. */
  cancel(): Promise<void>
}

interface SiteVisitsOptions {
  readonly openSite: OpenSite
  onHostChange(place: SitePlace, host: string): void
  readonly scheduler: Scheduler
  readonly log: Log
}

export const alreadyRunning = 'An import is already running.'

export function createSiteVisits({ openSite, onHostChange, scheduler, log }: SiteVisitsOptions): SiteVisits {
  let current:
    | { readonly id: string; readonly stop: AbortController; readonly run: Promise<unknown> }
    | undefined
  let showAt: ((bounds: SiteBounds) => Promise<void>) | undefined
  let bounds: SiteBounds | undefined

  const runAt = async <T>(
    place: SitePlace,
    run: (site: VisitedSite) => Promise<T>,
    stop: AbortController,
  ): Promise<T> => {
    const view = await openSite(place)
    // a window that the rider closes ends the run like a cancel does
    const closed = () => stop.abort()
    view.signal.addEventListener('abort', closed)
    if (view.signal.aborted) closed()
    view.onHostChange((host) => onHostChange(place, host))
    showAt = view.show
    const { signal } = stop
    const stopped = new Promise<never>((_, reject) => {
      const end = () => reject(new Error('Stopped.'))
      // it may have been cancelled while the site opened
      if (signal.aborted) end()
      else signal.addEventListener('abort', end)
    })
    stopped.catch(() => undefined)
    try {
      return await run({
        fetch: (address, request) => Promise.race([view.fetch(address, request), stopped]),
        signal,
        sleep: (ms) => sleep(scheduler, ms, signal),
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
  }

  return {
    isUnderWay: (id = current?.id) => current !== undefined && current.id === id,
    async visit(place, run) {
      if (current) throw new Error(alreadyRunning)
      bounds = undefined
      const stop = new AbortController()
      const running = runAt(place, run, stop).finally(() => {
        current = undefined
      })
      current = { id: place.id, stop, run: running }
      return running
    },
    setBounds(next) {
      bounds = next
    },
    async show() {
      if (bounds) await showAt?.(bounds)
    },
    async cancel() {
      const stopping = current
      stopping?.stop.abort()
      await stopping?.run.catch(() => undefined)
    },
  }
}
