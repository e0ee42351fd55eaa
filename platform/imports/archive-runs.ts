import { errorMessageOf } from '#core/base/errors.ts'
import { observable, type ReadableValue } from '#core/base/observable-value.ts'
import { orLog } from '#core/base/or-log.ts'
import type { ArchiveChoice } from '#core/contract/account-calls.ts'
import type { StravaArchiveImport } from '#core/contract/records/integration-records.ts'
import type { Area } from '../bridge-area.ts'

/** What this page knows of the rider's Strava archive, besides what the server tells. Moments are epoch milliseconds. */
export interface ArchiveRun {
  /** Strava is being asked for the archive. */
  readonly isAsking: boolean
  /** What came of the last asking, unless the rider thought better of it. */
  readonly asked?: { readonly outcome: 'asked' | 'limited' | 'failed'; readonly at: number } | undefined
  /** The last zip that the rider chose. */
  readonly zip?: ArchiveZip | undefined
}

type ArchiveZip =
  | { readonly state: 'importing' | 'not-archive' }
  | { readonly state: 'failed'; readonly message: string }
  | { readonly state: 'done'; readonly at: number; readonly report: ArchiveReport }

export type ArchiveReport = NonNullable<StravaArchiveImport['report']>

/** Both ways to an archive take a while: they go on, and are remembered, whatever the page shows meanwhile. */
export interface ArchiveRuns {
  readonly run: ReadableValue<ArchiveRun>
  ask(): Promise<void>
  chooseZip(): Promise<void>
  /** The rider goes another way to the archive: what came of the zip, or went wrong in asking, is over. */
  goAnotherWay(): void
}

export function createArchiveRuns(options: {
  readonly askStrava: Area<'import'>['askStrava']
  readonly chooseArchive: Area<'folder'>['chooseArchive']
  readonly now: () => number
}): ArchiveRuns {
  const { askStrava, chooseArchive, now } = options
  const run = observable<ArchiveRun>({ isAsking: false })
  const change = (next: Partial<ArchiveRun>) => run.set({ ...run.get(), ...next })
  const begin = (zip?: ArchiveZip) => {
    const { asked } = run.get()
    change({ zip, asked: asked?.outcome === 'failed' ? undefined : asked })
  }
  return {
    run,
    async ask() {
      change({ isAsking: true, asked: undefined, zip: undefined })
      const answer = await orLog(askStrava(), '[page] asking Strava for the archive failed')
      const outcome = answer?.outcome ?? 'failed'
      change({ isAsking: false, asked: outcome === 'cancelled' ? undefined : { outcome, at: now() } })
    },
    async chooseZip() {
      begin({ state: 'importing' })
      try {
        change({ zip: zipOf(await chooseArchive(), now()) })
      } catch (error) {
        change({ zip: { state: 'failed', message: errorMessageOf(error) } })
      }
    },
    goAnotherWay() {
      if (run.get().zip?.state !== 'importing') begin()
    },
  }
}

function zipOf(choice: ArchiveChoice, at: number): ArchiveZip | undefined {
  if (choice.outcome === 'done') {
    const { outcome: _, ...report } = choice
    return { state: 'done', at, report }
  }
  return choice.outcome === 'cancelled' ? undefined : { state: choice.outcome }
}
