import type { ReactNode } from 'react'
import styles from './LoadingLine.module.css'

/** Says what is on its way, once that takes long enough to be noticed. */
export function LoadingLine({ children }: { readonly children: ReactNode }) {
  return (
    <p role="status" className={styles.line}>
      {children}
    </p>
  )
}
