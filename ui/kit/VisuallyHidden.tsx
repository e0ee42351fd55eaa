import type { ReactNode } from 'react'
import styles from './VisuallyHidden.module.css'

/** Text that assistive technology reads and the screen does not show. */
export function VisuallyHidden({ children }: { readonly children: ReactNode }) {
  return <span className={styles.hidden}>{children}</span>
}
