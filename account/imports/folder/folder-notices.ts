import type { Clock } from '#core/base/scheduler.ts'
import type { FolderArrival } from '#core/contract/records/session-state.ts'
import { throttled } from '../throttled.ts'

export interface FolderNotices {
  /** Rides or workouts came in, or were taken back. */
  changed(kind: FolderArrival['kind']): void
  /** Tells of it within two seconds. */
  tell(): void
  /** The rider waits for it. */
  tellNow(): void
  cancel(): void
}

const noticeMs = 2_000

/** Tells the page and the sync what the importer did, a little at a time. */
export function createFolderNotices(
  emitStatus: () => void,
  onSaved: (kinds: readonly FolderArrival['kind'][]) => void,
  clock: Clock,
): FolderNotices {
  const kinds = new Set<FolderArrival['kind']>()
  const notices = throttled(
    () => {
      if (kinds.size > 0) onSaved([...kinds])
      kinds.clear()
      emitStatus()
    },
    noticeMs,
    clock,
  )
  return {
    changed: (kind) => void kinds.add(kind),
    tell: notices.poke,
    tellNow() {
      notices.poke()
      notices.flush()
    },
    cancel: notices.cancel,
  }
}
