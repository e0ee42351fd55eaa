import { Check } from 'lucide-react'
import type { ReactNode } from 'react'
import type { InputIssue } from '#core/training/goals/goal-input.ts'
import { goalIssueWords } from '#core/words/goals.ts'
import styles from './GoalEditor.module.css'

/** When the goal is over. */
export function GoalEnd({ children }: { readonly children: ReactNode }) {
  return (
    <p role="status" className={styles.line}>
      <Check aria-hidden="true" />
      <span>{children}</span>
    </p>
  )
}

export function GoalIssues({ issues }: { readonly issues: readonly InputIssue[] }) {
  return issues.map(({ code, severity }) => (
    <p
      key={code}
      role={severity === 'error' ? 'alert' : 'status'}
      className={`${styles.line} ${styles[severity]}`}
    >
      <b aria-hidden="true">{severity === 'error' ? '!' : 'i'}</b>
      <span>{goalIssueWords[code]}</span>
    </p>
  ))
}
