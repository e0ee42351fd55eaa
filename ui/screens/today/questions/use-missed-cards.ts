import { useState } from 'react'
import { type MissedCards, useMissedQuestions } from '../../../parts/coaching/index.ts'
import { savingFailure, type TodayOperations } from '../today-failures.ts'

export interface MissedAnswering {
  readonly cards: MissedCards
  readonly retry: (() => void) | undefined
}

type MissedOptions = Parameters<typeof useMissedQuestions>[0]

/** What days without riding lead to, with a failed answer kept for another try. */
export function useMissedCards(
  operations: TodayOperations,
  options: Omit<MissedOptions, 'run'>,
): MissedAnswering {
  const [retry, setRetry] = useState<{ readonly again: () => void }>()

  const run: MissedOptions['run'] = async (operation, task) => {
    const { ok } = await operations.run({ key: 'missed', operation, failure: savingFailure }, task)
    const again = async () => {
      if (await run(operation, task)) options.onChanged()
    }
    setRetry(ok ? undefined : { again: () => void again() })
    return ok
  }

  return { cards: useMissedQuestions({ ...options, run }), retry: retry?.again }
}
