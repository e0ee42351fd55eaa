import { powerCurve } from '#core/training/rides/power-curve.ts'
import { giveWay } from '../database/give-way.ts'
import type { Log } from '../log.ts'
import type { RideStore } from './ride-store.ts'

interface BackfillOptions {
  readonly store: Pick<RideStore, 'withoutCurves' | 'setCurves'>
  readonly log: Log
  readonly batch?: number
  readonly stopped: () => boolean
}

/** Works out the power curves of rides that were stored without them, and tells how many. */
export async function backfillCurves({ store, log, batch = 20, stopped }: BackfillOptions): Promise<number> {
  let filled = 0
  try {
    while (!stopped()) {
      const rides = await store.withoutCurves(batch)
      for (const { id, samples } of rides) {
        if (stopped()) break
        const curves = powerCurve(samples)
        await giveWay()
        await store.setCurves(id, curves)
        filled += 1
        await giveWay()
      }
      if (rides.length < batch) break
    }
  } catch (error) {
    log('rides: could not back-fill power curves', error)
  }
  log(`rides: ${filled} curves back-filled`)
  return filled
}
