import { errorMessageOf } from '#core/base/errors.ts'
import { observable, type ReadableValue } from '#core/base/observable-value.ts'
import type { SiteSummary } from '#core/contract/account-calls.ts'
import type { ImportSiteId, SiteImportStatus } from '#core/contract/records/session-state.ts'
import type { Area } from '../bridge-area.ts'

/** The sites that rides come in from. What was asked of them goes on, whatever the page shows meanwhile. */
export interface SiteRuns {
  /** Nothing until they are first read; read again whenever an import ends. */
  readonly sources: ReadableValue<readonly SiteSummary[] | undefined>
  /** Whose import was asked for and has not ended; its site takes a moment to open. */
  readonly started: ReadableValue<ImportSiteId | undefined>
  /** Why the last thing that the rider asked for did not work. */
  readonly problem: ReadableValue<string | undefined>
  read(): Promise<void>
  start(site: ImportSiteId): Promise<void>
  setAuto(site: ImportSiteId, on: boolean): Promise<void>
  forget(site: ImportSiteId): Promise<void>
  dismissProblem(): void
}

const busyStates: readonly SiteImportStatus['state'][] = ['signing-in', 'listing', 'importing']

export function isImportBusy({ state }: SiteImportStatus): boolean {
  return busyStates.includes(state)
}

export function createSiteRuns(
  calls: Pick<Area<'import'>, 'sources' | 'start' | 'setAuto' | 'forget'>,
  status: ReadableValue<SiteImportStatus>,
): SiteRuns {
  const sources = observable<readonly SiteSummary[] | undefined>(undefined)
  const started = observable<ImportSiteId | undefined>(undefined)
  const problem = observable<string | undefined>(undefined)
  const attempt = async (work: () => Promise<unknown>) => {
    try {
      await work()
    } catch (error) {
      problem.set(errorMessageOf(error))
    }
  }
  const read = () => attempt(async () => sources.set(await calls.sources()))
  const change = async (work: () => Promise<void>) => {
    problem.set(undefined)
    await attempt(work)
    await read()
  }
  // also one that began by itself, or before the page did
  status.subscribe((next) => {
    if (sources.get() && !isImportBusy(next)) void read()
  })
  return {
    sources,
    started,
    problem,
    read,
    async start(site) {
      problem.set(undefined)
      started.set(site)
      await attempt(() => calls.start(site))
      started.set(undefined)
    },
    setAuto: (site, on) => change(() => calls.setAuto(site, on)),
    forget: (site) => change(() => calls.forget(site)),
    dismissProblem: () => problem.set(undefined),
  }
}
