import type { Clock } from '#core/base/scheduler.ts'
import type { UsageData, UsageRecording } from '../usage/recording.ts'

interface ShownDialog {
  readonly element: Element
  readonly name: string
  readonly data: UsageData | undefined
  readonly activity: UsageRecording
  readonly clock: Clock
}

/** Records that a dialog was shown and, when it goes, how long and how much of it the rider saw. */
export function recordDialog({ element, name, data, activity, clock }: ShownDialog): () => void {
  const view = createViewTimer(clock.now)
  let seen = 0
  const onVisibility = () => (document.hidden ? view.hide() : view.show())
  const onScroll = () => {
    const { scrollTop, clientHeight, scrollHeight } = element
    if (scrollHeight > 0) seen = Math.max(seen, Math.min(1, (scrollTop + clientHeight) / scrollHeight))
  }
  // a dialog that is gone within the same moment was never seen
  const cancel = clock.scheduler.after(0, () => {
    view.open()
    onVisibility()
    onScroll()
    document.addEventListener('visibilitychange', onVisibility)
    element.addEventListener('scroll', onScroll)
    activity.record({ kind: 'dialog', name, ...(data ? { data } : {}) })
  })
  return () => {
    cancel()
    document.removeEventListener('visibilitychange', onVisibility)
    element.removeEventListener('scroll', onScroll)
    const times = view.close()
    if (!times) return
    const seenPercent = seen > 0 ? { seenPercent: Math.round(seen * 100) } : {}
    activity.record({ kind: 'close', name, data: { ...data, ...times, ...seenPercent } })
  }
}

/** Counts the seconds that something was in view apart from those that the page was hidden. */
export function createViewTimer(now: () => number) {
  let openedAt: number | undefined
  let hiddenSince: number | undefined
  let hiddenMs = 0
  const show = () => {
    if (hiddenSince !== undefined) hiddenMs += now() - hiddenSince
    hiddenSince = undefined
  }
  return {
    show,
    open() {
      openedAt = now()
    },
    hide() {
      hiddenSince ??= now()
    },
    close() {
      if (openedAt === undefined) return undefined
      show()
      return {
        seconds: seconds(now() - openedAt - hiddenMs),
        ...(hiddenMs > 0 ? { hiddenSeconds: seconds(hiddenMs) } : {}),
      }
    },
  }
}

function seconds(ms: number): number {
  return Math.round(Math.max(0, ms) / 100) / 10
}
