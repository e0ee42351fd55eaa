import { Check } from 'lucide-react'
import type { ReactNode } from 'react'
import styles from './NoteStatus.module.css'

/** Something that is done and needs no answer, announced when it appears. */
export function NoteStatus({
  children,
  ticked = true,
}: {
  readonly children: ReactNode
  readonly ticked?: boolean
}) {
  return (
    <p role="status" className={styles.status}>
      {ticked && <Check size={18} aria-hidden="true" />}
      <span>{children}</span>
    </p>
  )
}
