import type { ReactNode } from 'react'
import styles from './DialogActions.module.css'

/** The row of buttons at a dialog's foot, the next step last. */
export function DialogActions({ children }: { readonly children: ReactNode }) {
  return (
    <div className={styles.actions} data-dialog-foot>
      {children}
    </div>
  )
}
