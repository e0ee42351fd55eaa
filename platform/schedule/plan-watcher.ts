import { dayMs, instantOf } from '#core/base/days.ts'
import type { ReadableValue, Unsubscribe } from '#core/base/observable-value.ts'
import { orLog } from '#core/base/or-log.ts'
import type { SerialQueue } from '#core/base/serial-queue.ts'
import { sharedRun } from '#core/base/shared-run.ts'
import type { RuleEvent } from '#core/contract/records/athlete-records.ts'
import type { OccasionChange } from '#core/contract/records/goal-records.ts'
import type { OccasionSource } from '#core/schedule/occasions/occasion.ts'
import { answerActions, latestOccasionAnswers } from '#core/schedule/occasions/occasion-answers.ts'
import { createOccasionOffers, type OccasionDraft, type OccasionOffersOptions } from './occasion-offers.ts'

/** Looks for a ride that would be better changed, and asks about one at a time. */
export interface PlanWatcher {
  refresh(): Promise<void>
}

export interface PlanWatcherOptions extends OccasionOffersOptions {
  readonly inTurn: SerialQueue
  /** What could be changed now, the most urgent first. */
  readonly drafts: () => AsyncIterable<OccasionDraft>
  readonly follows: readonly ReadableValue<unknown>[]
  /** Hears of a plan that changed elsewhere. */
  readonly onExternalChange: (listener: () => void) => Unsubscribe
}

/** Longer than anything is asked ahead, and than a plan is likely to wait. */
const answersCountForMs = 120 * dayMs

export function createPlanWatcher(options: PlanWatcherOptions): PlanWatcher {
  const { drafts, follows, onExternalChange, source, events, bends, now, inTurn } = options
  const refreshInBackground = () => {
    void orLog(refresh(), '[bends] could not offer a change')
  }
  const offers = createOccasionOffers({ ...options, offerAgain: refreshInBackground })
  let isFollowing = false
  const refresh = sharedRun(inTurn, async () => {
    follow()
    const kept = ridesKept(await events.events(instantOf(now() - answersCountForMs)), source)
    for await (const draft of drafts()) {
      if (draft.changes.every((change) => kept.has(change.scheduledId) || wasTakenBack(change))) continue
      const { id, decision } = await offers.tryOffer(draft)
      const { ask = [], askAlone = [] } = decision ?? {}
      if (ask.length + askAlone.length > 0) return offers.keepOnly(id)
    }
    await offers.keepOnly(undefined)
  })

  const wasTakenBack = ({ scheduledId, rule }: OccasionChange) =>
    bends.made.get().some((made) => made.undoneAt && made.scheduledId === scheduledId && made.rule === rule)

  /** Nothing is watched before somebody wants to know. */
  function follow(): void {
    if (isFollowing) return
    isFollowing = true
    for (const cell of follows) cell.subscribe(refreshInBackground)
    onExternalChange(refreshInBackground)
  }
  return { refresh }
}

/** A ride that the rider wants as it is stays so, wherever the plan moves it afterwards. */
function ridesKept(events: readonly RuleEvent[], source: OccasionSource): ReadonlySet<unknown> {
  const answers = [...latestOccasionAnswers(events).values()]
  return new Set(
    answers
      .filter(({ action, inputs }) => action === answerActions.not_now && inputs.source === source)
      .map(({ inputs }) => inputs.scheduledId),
  )
}
