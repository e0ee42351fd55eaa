import { Check } from 'lucide-react'
import { AppNote } from '../../../../parts/theme/AppNote.tsx'
import styles from './WeekNoteCard.module.css'

/** What came of the rider's answer to a proposal, as Today shows it. */
export function WeekNoteCard({ words }: { readonly words: string }) {
  return (
    <AppNote card when="Today" label="Ormelo’s note on your week">
      <p role="status" className={styles.line}>
        <Check size={16} aria-hidden="true" /> {words}
      </p>
    </AppNote>
  )
}
