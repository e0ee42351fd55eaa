import { useEffect, useEffectEvent, useState } from 'react'
import { orLog } from '#core/base/or-log.ts'

interface AnswerOptions<T> {
  /** For the log: what could not be done. */
  readonly failure: string
  /** The answer to go on with after a failure; otherwise the one before it stays. */
  readonly otherwise?: T
  /** A change of any of them asks again. */
  readonly occasions?: readonly unknown[]
}

/** What a question is answered that is asked once the component is shown. Nothing until then. */
export function useAnswer<T>(
  ask: () => Promise<T>,
  { failure, otherwise, occasions = [] }: AnswerOptions<T>,
): T | undefined {
  const [answer, setAnswer] = useState<T>()
  const askNow = useEffectEvent(async () => (await orLog(ask(), `[ormelo:ui] ${failure}`)) ?? otherwise)
  useEffect(() => {
    let isWanted = true
    void askNow().then((next) => {
      if (isWanted && next !== undefined) setAnswer(() => next)
    })
    return () => {
      isWanted = false
    }
    // biome-ignore lint/correctness/useExhaustiveDependencies: the occasions are what makes it ask again
  }, occasions)
  return answer
}
