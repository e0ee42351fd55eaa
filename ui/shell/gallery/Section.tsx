import type { ReactNode } from 'react'
import { Surface } from '../../kit/Surface.tsx'
import styles from './Gallery.module.css'

export function Section({ title, children }: { readonly title: string; readonly children: ReactNode }) {
  return (
    <Surface as="section" title={title}>
      <div className={styles.stack}>{children}</div>
    </Surface>
  )
}

export function Row({ children }: { readonly children: ReactNode }) {
  return <div className={styles.row}>{children}</div>
}
