import { formatShortDate } from '#core/base/day-words.ts'
import { classes } from '../../../kit/classes.ts'
import { useToday } from '../../../kit/hooks/use-clock.tsx'
import { ChangeEntryIcon } from './ChangeEntryIcon.tsx'
import styles from './ChangeList.module.css'
import type { ChangeLogEntry, ChangeWords } from './change-log-entry.ts'

interface ChangeListProps {
  readonly changes: readonly ChangeLogEntry[]
  readonly label: string
  readonly compact?: boolean
}

export function ChangeList({ changes, label, compact = false }: ChangeListProps) {
  const today = useToday()
  return (
    <ol className={classes(styles.list, compact && styles.compact)} aria-label={label}>
      {changes.map(({ id, date, icon, what, you, by }) => (
        <li key={id}>
          <span className={styles.node}>
            <ChangeEntryIcon kind={icon} />
          </span>
          <div className={styles.words}>
            <time dateTime={date}>{formatShortDate(date, today)}</time>
            <p>
              <Words words={what} />
            </p>
            {you && (
              <p className={styles.fine}>
                <ChangeEntryIcon kind="check" /> {you}
              </p>
            )}
            {by && <p className={styles.fine}>{by}</p>}
          </div>
        </li>
      ))}
    </ol>
  )
}

function Words({ words }: { readonly words: ChangeWords }) {
  return words.map((part) => {
    if (typeof part === 'string') return part
    return 'bold' in part ? (
      <strong key={part.bold}>{part.bold}</strong>
    ) : (
      <em key={part.italic}>{part.italic}</em>
    )
  })
}
