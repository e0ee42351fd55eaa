import { type Day, type Instant, localDateOf } from '#core/base/days.ts'
import type { StravaArchiveImport } from '#core/contract/records/integration-records.ts'
import type { ArchiveReport, ArchiveRun } from '#platform/imports/archive-runs.ts'

export type StravaArchiveView =
  | { readonly state: 'idle' | 'asking' }
  | {
      readonly state: 'waiting'
      readonly on?: Day | undefined
      /** The rider went to ask in their browser. */
      readonly opened?: boolean
      /** The e-mail address to forward from. */
      readonly from?: string | undefined
    }
  | {
      readonly state: 'importing'
      readonly where: 'here' | 'server'
      readonly startedAt?: Instant | undefined
      readonly progress?: StravaArchiveImport['progress']
    }
  | { readonly state: 'done'; readonly on?: Day | undefined; readonly report: ArchiveReport }
  | {
      readonly state: 'failed'
      readonly failure: NonNullable<StravaArchiveImport['failure']>
      readonly on?: Day | undefined
      /** That day is the one of the asking, not of the import. */
      readonly askedOn: boolean
      readonly progress?: StravaArchiveImport['progress']
    }
  | { readonly state: 'limited'; readonly on?: Day | undefined; readonly againOn?: Day | undefined }

export interface StravaArchiveFacts extends ArchiveRun {
  /** What the server knows of it. */
  readonly archive?: StravaArchiveImport | null | undefined
  readonly openedAt?: Instant | undefined
  readonly email?: string | undefined
  readonly stravaConnected: boolean
}

/** Strava makes one archive in this time. */
export const archiveWeekMs = 7 * 86_400_000

const idle = { state: 'idle' } as const

/** Where the rider stands on their way to the archive: what happened last wins. */
export function stravaArchiveState(facts: StravaArchiveFacts): StravaArchiveView {
  const { archive, isAsking, asked, zip, openedAt } = facts
  /** The server began or ended one since. */
  const hadImportSince = (moment: number) =>
    [archive?.startedAt, archive?.finishedAt].some((at) => at !== undefined && Date.parse(at) >= moment)
  if (zip?.state === 'importing') return { state: 'importing', where: 'here' }
  if (isAsking) return { state: 'asking' }
  if (zip?.state === 'done' && !hadImportSince(zip.at)) {
    return { state: 'done', on: localDateOf(zip.at), report: zip.report }
  }
  if (asked?.outcome === 'limited' && !hadImportSince(asked.at)) {
    return limitedView(archive?.requestedAt, asked.at)
  }
  if (archive?.status === 'importing') {
    const { startedAt, progress } = archive
    return { state: 'importing', where: 'server', startedAt, progress }
  }
  if (archive?.status === 'waiting') return { state: 'waiting', on: dayOf(archive.requestedAt) }
  // the server may not have heard of it
  if (asked?.outcome === 'asked' && !hadImportSince(asked.at)) {
    return { state: 'waiting', on: localDateOf(asked.at) }
  }
  if (openedAt && !hadImportSince(Date.parse(openedAt))) {
    const from = facts.stravaConnected ? undefined : facts.email
    return { state: 'waiting', opened: true, on: localDateOf(openedAt), from }
  }
  return archive ? endedView(archive) : idle
}

function limitedView(requestedAt: Instant | undefined, refusedAt: number): StravaArchiveView {
  const againAt = requestedAt ? Date.parse(requestedAt) + archiveWeekMs : 0
  // the rider asked again elsewhere, on a day that only Strava knows
  if (!requestedAt || againAt <= refusedAt) return { state: 'limited' }
  return { state: 'limited', on: localDateOf(requestedAt), againOn: localDateOf(againAt) }
}

function endedView(archive: StravaArchiveImport): StravaArchiveView {
  const { status, requestedAt, startedAt, finishedAt, progress, report, failure = 'other' } = archive
  if (status === 'failed') {
    return {
      state: 'failed',
      failure,
      on: dayOf(requestedAt ?? startedAt),
      askedOn: requestedAt !== undefined,
      ...(progress && progress.done > 0 ? { progress } : {}),
    }
  }
  return status === 'done' && report ? { state: 'done', on: dayOf(finishedAt), report } : idle
}

function dayOf(moment: Instant | undefined): Day | undefined {
  return moment && localDateOf(moment)
}
