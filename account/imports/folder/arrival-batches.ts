import type { ArrivalBatch, FolderArrival } from '#core/contract/records/session-state.ts'

const shownBatches = 5
const keptArrivals = 2_000
/** Files that arrive one after the other belong together. */
const liveBatchMs = 60_000

/** The newest batches first. Arrivals stand newest first too. */
export function batchSummaries(arrivals: readonly FolderArrival[]): readonly ArrivalBatch[] {
  const batches = new Map<string, FolderArrival[]>()
  for (const arrival of arrivals) {
    const batch = batches.get(arrival.batchId)
    if (batch) batch.push(arrival)
    else batches.set(arrival.batchId, [arrival])
  }
  return [...batches].slice(0, shownBatches).map(([id, batch]) => {
    const oldest = batch.slice(-2).reverse()
    const count = (isCounted: (arrival: FolderArrival) => boolean) => batch.filter(isCounted).length
    return {
      id,
      at: oldest[0]!.at,
      total: batch.length,
      rides: count(({ outcome, kind }) => outcome === 'added' && kind === 'ride'),
      workouts: count(({ outcome, kind }) => outcome === 'added' && kind === 'workout'),
      present: count(({ outcome }) => outcome === 'present'),
      skipped: count(({ outcome }) => outcome === 'skipped'),
      first: oldest,
    }
  })
}

/** Old ones go, but never a part of the newest batch: it would no longer be taken back as a whole. */
export function withArrivals(
  arrivals: readonly FolderArrival[],
  added: readonly FolderArrival[],
): readonly FolderArrival[] {
  const all = [...added, ...arrivals]
  const newest = all[0]?.batchId
  return all.filter(({ batchId }, index) => index < keptArrivals || batchId === newest)
}

/** The batch that a file arriving now belongs to. */
export function liveBatchId([newest]: readonly FolderArrival[], nowMs: number): string {
  const goesOn = newest?.batchId.startsWith('live:') === true && nowMs - Date.parse(newest.at) < liveBatchMs
  return goesOn ? newest.batchId : `live:${new Date(nowMs).toISOString()}`
}
