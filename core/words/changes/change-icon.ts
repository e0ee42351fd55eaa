import type { PlanChange } from '../../contract/records/goal-records.ts'
import { shownKind } from './change-kinds.ts'

export interface ChangeMark {
  readonly icon: 'skip' | 'moved' | 'shorter' | 'swap' | 'easier' | 'harder'
  readonly word: string
}

/** What happened to a planned ride, as a sign beside it. */
export function changeIcon(change: PlanChange): ChangeMark {
  const { before, after, ftpBefore = 0, ftpAfter = 0 } = change
  if (isDropped(change)) return { icon: 'skip', word: 'Dropped' }
  switch (shownKind(change)) {
    case 'moved': {
      const isShorter = (after.durationSeconds ?? Infinity) < (before.durationSeconds ?? Infinity)
      return { icon: 'moved', word: isShorter ? 'Moved and shortened' : 'Moved' }
    }
    case 'shorter':
      return { icon: 'shorter', word: 'Shortened' }
    case 'swapped':
      return { icon: 'swap', word: 'Swapped' }
    case 'easier':
      return { icon: 'easier', word: 'Easier' }
    case 'harder':
      return { icon: 'harder', word: 'Harder' }
    case 'range':
      return ftpAfter < ftpBefore
        ? { icon: 'easier', word: 'Lower FTP' }
        : { icon: 'harder', word: 'Higher FTP' }
    default:
      return { icon: 'moved', word: 'Changed' }
  }
}

export function isDropped({ after }: PlanChange): boolean {
  return after.status === 'skipped' || after.status === 'removed'
}
