import type { ReactNode } from 'react'
import styles from './GoalFlow.module.css'

/** What leads on, in reach however long the step is. */
export function FlowBar(props: {
  /** What came of the last try. */
  readonly notice?: ReactNode
  readonly hint?: ReactNode
  readonly children?: ReactNode
}) {
  return (
    <footer className={styles.bar}>
      {props.notice && <div className={styles.notice}>{props.notice}</div>}
      {props.hint && (
        <p role="status" className={styles.hint}>
          {props.hint}
        </p>
      )}
      {props.children}
    </footer>
  )
}
