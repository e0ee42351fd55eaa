import { useState } from 'react'
import type { Day } from '#core/base/days.ts'
import type { FeltAnswer, FeltCard } from '#core/schedule/felt/felt-card.ts'
import { feltResultWords } from '#core/words/felt-question.ts'
import { type OperationRunner, useOperations } from '../../../kit/operations/use-operations.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'

export const savingFailure = "Couldn't save your answer"

export interface FeltAnswering {
  readonly operations: OperationRunner
  readonly pending: FeltAnswer | undefined
  /** What came of the answer. */
  readonly said: string | undefined
  readonly retry: (() => void) | undefined
  answer(card: FeltCard, answer: FeltAnswer): void
}

/** The rider's answer to what the feel of their rides leads to. */
export function useFeltQuestion(today: Day, reload: () => void): FeltAnswering {
  const { felt } = usePlatform()
  const operations = useOperations()
  const [pending, setPending] = useState<FeltAnswer>()
  const [said, setSaid] = useState<string>()
  const [retry, setRetry] = useState<{ readonly again: () => void }>()

  async function answer(card: FeltCard, given: FeltAnswer): Promise<void> {
    setPending(given)
    const spec = { key: 'felt', operation: 'answerFelt', failure: savingFailure }
    const result = await operations.run(spec, () => felt.answer(given))
    setPending(undefined)
    setRetry(result.ok ? undefined : { again: () => void answer(card, given) })
    if (!result.ok) return
    setSaid(feltResultWords(result.value, today, card))
    reload()
  }

  return { operations, pending, said, retry: retry?.again, answer: (card, given) => void answer(card, given) }
}
