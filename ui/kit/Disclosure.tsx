import { type ReactNode, useId, useState } from 'react'
import styles from './Disclosure.module.css'

interface DisclosureProps {
  readonly summary: string
  readonly meta?: ReactNode
  readonly defaultOpen?: boolean
  /** Its name in usage records, the summary unless given. */
  readonly track?: string
  readonly children: ReactNode
}

export function Disclosure({
  summary,
  meta,
  defaultOpen = false,
  track = summary,
  children,
}: DisclosureProps) {
  const id = useId()
  const [open, setOpen] = useState(defaultOpen)
  return (
    <div>
      <button
        type="button"
        className={styles.summary}
        aria-expanded={open}
        aria-controls={id}
        data-track={track}
        onClick={() => setOpen(!open)}
      >
        <span className={styles.chevron} aria-hidden="true">
          ›
        </span>
        <span>
          {summary}
          {meta && <span className={styles.meta}> {meta}</span>}
        </span>
      </button>
      <div id={id} className={styles.body} hidden={!open}>
        {open && children}
      </div>
    </div>
  )
}
