import type { ReactNode } from 'react'
import { Stack } from '../../../kit/Layout.tsx'
import styles from './AnswerOutcomes.module.css'

interface AnswerOutcome {
  readonly answer: string
  readonly does: string
}

interface AnswerOutcomesProps {
  readonly lead?: ReactNode
  readonly answers: readonly AnswerOutcome[]
  readonly end?: ReactNode
}

/** What each answer to a question would do, as its explanation lists them. */
export function AnswerOutcomes({ lead, answers, end }: AnswerOutcomesProps) {
  return (
    <Stack gap={3}>
      {lead && <p>{lead}</p>}
      <ul className={styles.list}>
        {answers.map(({ answer, does }) => (
          <li key={answer}>
            <strong>{answer}</strong> {does}
          </li>
        ))}
      </ul>
      {end && <p>{end}</p>}
    </Stack>
  )
}
