import type { ReactNode } from 'react'
import styles from './EditorFact.module.css'

/** One term with its value, inside a description list. */
export function EditorFact(props: {
  readonly label: ReactNode
  readonly value: ReactNode
  readonly extra?: ReactNode
}) {
  return (
    <div className={styles.fact}>
      <dt className={styles.label}>{props.label}</dt>
      <dd className={styles.value}>
        {props.value}
        {props.extra && <span className={styles.extra}> {props.extra}</span>}
      </dd>
    </div>
  )
}
