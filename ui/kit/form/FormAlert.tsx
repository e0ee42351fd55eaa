import type { ReactNode } from 'react'
import styles from './FormAlert.module.css'

/** One line about what went wrong in a form, announced at once. */
export function FormAlert({ id, children }: { readonly id?: string; readonly children: ReactNode }) {
  return (
    <p id={id} role="alert" className={styles.alert}>
      <span aria-hidden="true">⚠</span> {children}
    </p>
  )
}
