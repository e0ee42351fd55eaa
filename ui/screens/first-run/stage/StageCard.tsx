import type { ReactNode } from 'react'
import styles from './StageCard.module.css'

/** The ground of the stage's steps: dark in either theme, and beside the words the tint that the step's page names. */
export function StageCard({ children }: { readonly children: ReactNode }) {
  return (
    <div className={styles.card} data-theme="dark">
      <div className={styles.washes}>
        <i />
        <i />
        <i />
      </div>
      {children}
    </div>
  )
}
