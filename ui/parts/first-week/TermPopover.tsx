import { useId, useState } from 'react'
import { LinkButton } from '../../kit/LinkButton.tsx'
import styles from './TermPopover.module.css'

/** A word of the trade, with what it means at hand. */
export function TermPopover({ term, meaning }: { readonly term: string; readonly meaning: string }) {
  const id = useId()
  const [open, setOpen] = useState(false)
  return (
    <span className={styles.term}>
      <LinkButton
        aria-expanded={open}
        aria-controls={id}
        onClick={() => setOpen(!open)}
        onKeyDown={(event) => {
          if (!open || event.key !== 'Escape') return
          event.preventDefault()
          event.stopPropagation()
          setOpen(false)
        }}
      >
        {term}
      </LinkButton>
      <span id={id} role="note" className={styles.meaning} hidden={!open}>
        {meaning}
      </span>
    </span>
  )
}
