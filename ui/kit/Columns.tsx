import type { ReactNode } from 'react'
import styles from './Columns.module.css'
import { Stack } from './Layout.tsx'

/** Cards for reading and settings in two columns, below one another where the window has no room for both. */
export function Columns({ first, second }: { readonly first: ReactNode; readonly second: ReactNode }) {
  return (
    <div className={styles.columns}>
      <Stack gap="Cards">{first}</Stack>
      <Stack gap="Cards">{second}</Stack>
    </div>
  )
}
