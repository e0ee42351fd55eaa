import type { ReadableValue, Unsubscribe } from '#core/base/observable-value.ts'
import { serialQueue } from '#core/base/serial-queue.ts'
import { sharedRun } from '#core/base/shared-run.ts'
import { createOccasionOffers, type OccasionDraft, type OccasionOffersOptions } from './occasion-offers.ts'

/** Looks for a ride that would be better changed, and asks about one at a time. */
export interface PlanWatcher {
  refresh(): Promise<void>
}

export interface PlanWatcherOptions extends OccasionOffersOptions {
  /** What could be changed now, the most urgent first. */
  readonly drafts: () => AsyncIterable<OccasionDraft>
  readonly follows: readonly ReadableValue<unknown>[]
  /** Hears of a plan that changed elsewhere. */
  readonly onExternalChange?: ((listener: () => void) => Unsubscribe) | undefined
}

export function createPlanWatcher(options: PlanWatcherOptions): PlanWatcher {
  const { drafts, follows, onExternalChange } = options
  const offers = createOccasionOffers(options)
  let isFollowing = false
  const refresh = sharedRun(serialQueue(), async () => {
    follow()
    for await (const draft of drafts()) {
      const { ask = [], askAlone = [] } = (await offers.offer(draft))?.decision ?? {}
      if (ask.length + askAlone.length > 0) return
    }
    await offers.offer(undefined)
  })

  /** Nothing is watched before somebody wants to know. */
  function follow(): void {
    if (isFollowing) return
    isFollowing = true
    const refreshInBackground = () => {
      refresh().catch((error) => console.error('[bends] could not offer a change', error))
    }
    for (const cell of follows) cell.subscribe(refreshInBackground)
    onExternalChange?.(refreshInBackground)
  }
  return { refresh }
}
