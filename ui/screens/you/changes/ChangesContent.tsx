import type { ReactNode } from 'react'
import { LoadingLine } from '../../../kit/LoadingLine.tsx'
import { Notice } from '../../../kit/Notice.tsx'
import styles from './ChangesContent.module.css'
import type { ChangeLogEntry } from './change-log-entry.ts'
import type { ChangesRead } from './use-changes-list.ts'
import { useWordedChanges } from './use-worded-changes.ts'

interface ChangesContentProps {
  readonly read: ChangesRead
  /** Under the words for an empty log. */
  readonly emptyAction?: ReactNode
  readonly children: (entries: readonly ChangeLogEntry[]) => ReactNode
}

/** The log while it loads, when it can't be read and when nothing is in it; otherwise what is made of it. */
export function ChangesContent({ read, emptyAction, children }: ChangesContentProps) {
  const entries = useWordedChanges(read)
  if (read.state === 'loading') return <LoadingLine>Loading your changes…</LoadingLine>
  if (read.state === 'failed') {
    return (
      <Notice tone="error" title="Couldn’t load your changes." onRetry={read.retry}>
        Your numbers and your plan are safe.
      </Notice>
    )
  }
  if (entries.length > 0) return children(entries)
  return (
    <div className={styles.empty}>
      <p>
        Nothing yet. When you change a number, your goal, your plan or your schedule, it’s listed here with
        its date.
      </p>
      {emptyAction}
    </div>
  )
}
