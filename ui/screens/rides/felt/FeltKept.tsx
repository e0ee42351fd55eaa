/*
 * Tells the rider in a status line whether the last answer was saved, and offers a retry when it
 * was not.
 */
import { Check } from 'lucide-react'
import { keptChangeWords } from '#core/words/felt.ts'
import { Button } from '../../../kit/Button.tsx'
import styles from './FeltKept.module.css'
import type { FeltAnswers } from './use-felt-answers.ts'

/** Says whether the last answer was kept. */
export function FeltKept(props: {
  readonly answers: FeltAnswers
  /** What else can be done when it was not. */
  readonly advice?: string
}) {
  const { status, changed, retry } = props.answers
  // The paragraph stays in the page while idle, so that screen readers already watch it when text
  // arrives. A first answer has no change to describe and falls back to 'Kept.'.
  return (
    <p role="status" className={styles.kept}>
      {status === 'failed' && (
        <>
          Couldn’t keep your answers. Try again.{props.advice && ` ${props.advice}`}
          <Button variant="ghost" onClick={retry}>
            Try again
          </Button>
        </>
      )}
      {status === 'kept' && (
        <>
          <Check size={16} aria-hidden="true" />
          {(changed && keptChangeWords(changed.field, changed.from, changed.to)) ?? 'Kept.'}
        </>
      )}
    </p>
  )
}
