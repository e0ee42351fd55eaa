import { formatRelativeDay } from '#core/base/day-words.ts'
import { type Instant, localDateOf } from '#core/base/days.ts'
import { clamp } from '#core/base/statistics.ts'
import type { SyncStatus } from '#core/contract/records/session-state.ts'
import { formatClockTime } from '#core/words/measures.ts'
import { formatCount } from '#core/words/numbers.ts'
import { formatTimeAgo } from '#core/words/time-ago.ts'
import type { StatusTone } from '../../kit/StatusChip.tsx'
import type { Units } from '../../parts/services/use-units.ts'

interface SyncLineWords {
  readonly tone: StatusTone
  readonly words: string
  readonly detail?: string
  /** Tells how many changes wait, where that matters. */
  readonly unsent?: (changes: number) => string
  readonly action?: 'Try again' | 'Sign in'
  /** From 0 to 1. */
  readonly progress?: number
}

export function syncLineWords(status: SyncStatus, now: number, clock: Units['clock']): SyncLineWords {
  switch (status.state) {
    case 'idle': {
      const { lastSyncedAt: last } = status
      return { tone: 'settled', words: last ? `Synced ${formatTimeAgo(last, now)}` : 'Synced' }
    }
    case 'syncing':
      return status.phase === 'catalog' ? downloadWords(status) : { tone: 'working', words: 'Syncing…' }
    case 'offline': {
      const { lastSyncedAt: last } = status
      const words = last ? `Offline since ${formatOfflineSince(last, now, clock)}` : 'Offline'
      return { tone: 'working', words, action: 'Try again' }
    }
    case 'error':
      return { tone: 'problem', ...syncErrorWords(status.message), unsent: unsentWords, action: 'Try again' }
    case 'needsSignIn':
      return { tone: 'working', words: 'Signed out', action: 'Sign in' }
    case 'signedOut':
      return { tone: 'quiet', words: 'Not synced yet' }
  }
}

function downloadWords({ done, total }: { readonly done?: number; readonly total?: number }): SyncLineWords {
  if (done === undefined || !total) return { tone: 'working', words: 'Syncing…' }
  return {
    tone: 'working',
    words: `Downloading workouts (${formatCount(done)} of ${formatCount(total)})…`,
    progress: clamp(done / total, 0, 1),
  }
}

function formatOfflineSince(moment: Instant, now: number, clock: Units['clock']): string {
  const time = formatClockTime(moment, clock)
  const day = localDateOf(Date.parse(moment))
  const today = localDateOf(now)
  return day === today ? time : `${formatRelativeDay(day, today)}, ${time}`
}

const unsavedChange = 'A change could not be saved'

function syncErrorWords(message: string): { readonly words: string; readonly detail: string } {
  const opening = `${unsavedChange}: `
  return message.startsWith(opening)
    ? { words: unsavedChange, detail: message.slice(opening.length) }
    : { words: 'Sync failed', detail: message }
}

function unsentWords(changes: number): string {
  return changes === 1
    ? '1 change has not been sent yet.'
    : `${formatCount(changes)} changes have not been sent yet.`
}
