import { useState } from 'react'
import { type OperationRunner, useOperations } from '../../../kit/operations/use-operations.ts'
import { type MissedCards, useMissedQuestions } from '../../../parts/coaching/index.ts'
import { savingFailure } from './use-felt-question.ts'

export interface MissedAnswering {
  readonly cards: MissedCards
  readonly operations: OperationRunner
  readonly retry: (() => void) | undefined
}

type MissedOptions = Parameters<typeof useMissedQuestions>[0]

/** What days without riding lead to, with a failed answer kept for another try. */
export function useMissedCards(options: Omit<MissedOptions, 'run'>): MissedAnswering {
  const operations = useOperations()
  const [retry, setRetry] = useState<{ readonly again: () => void }>()

  const run: MissedOptions['run'] = async (operation, task) => {
    const { ok } = await operations.run({ key: 'missed', operation, failure: savingFailure }, task)
    const again = async () => {
      if (await run(operation, task)) options.onChanged()
    }
    setRetry(ok ? undefined : { again: () => void again() })
    return ok
  }

  return { cards: useMissedQuestions({ ...options, run }), operations, retry: retry?.again }
}
