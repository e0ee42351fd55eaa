import type { ReactNode } from 'react'
import styles from './EmptyState.module.css'

/** What stands where there is nothing to list yet: why, and what to do about it. */
export function EmptyState(props: {
  readonly title: ReactNode
  readonly headingLevel?: 2 | 3
  readonly children?: ReactNode
  readonly action?: ReactNode
}) {
  const Heading = `h${props.headingLevel ?? 2}` as const
  return (
    <div className={styles.empty}>
      <Heading className={styles.title}>{props.title}</Heading>
      {props.children && <p className={styles.text}>{props.children}</p>}
      {props.action}
    </div>
  )
}
