import { useState } from 'react'
import { instantOf } from '#core/base/days.ts'
import type { RideResponse } from '#core/contract/records/ride-records.ts'
import { mergeRideResponse, newestResponse, type RideAnswers } from '#core/training/rides/ride-response.ts'
import type { FeltField } from '#core/words/felt.ts'
import { useClock } from '../../../kit/hooks/use-clock.tsx'
import { useStateWithLatest } from '../../../kit/hooks/use-state-with-latest.ts'

interface FeltAnswersOptions {
  /** What is known of the ride: it may be answered elsewhere too while these questions show. */
  readonly known?: RideResponse | undefined
  /** Asked after the ride's own end: what changes an earlier answer then counts as edited. */
  readonly later: boolean
  readonly expectedRpe?: number | undefined
  /** Nothing while the ride itself is not saved: the answers are kept for `retry`. */
  readonly save: ((response: RideResponse) => Promise<void>) | undefined
}

export interface FeltAnswers {
  readonly response: RideResponse | undefined
  readonly status: 'idle' | 'kept' | 'failed'
  /** The answer that the last one took the place of. */
  readonly changed?: FeltChange
  answer(answers: RideAnswers): void
  /** Saves again what was answered last. */
  retry(): void
}

interface FeltChange {
  readonly field: FeltField
  readonly from: RideResponse
  readonly to: RideResponse
}

/** The rider's answers about a ride, each saved as it is given. */
export function useFeltAnswers({ known, later, expectedRpe, save }: FeltAnswersOptions): FeltAnswers {
  const clock = useClock()
  const [given, setGiven, latestGiven] = useStateWithLatest<RideResponse | undefined>(undefined)
  const [hadAnswers] = useState(known !== undefined)
  const [status, setStatus] = useState<FeltAnswers['status']>('idle')
  const [changed, setChanged] = useState<FeltChange>()

  const latest = () => newestResponse(known, latestGiven())

  async function keep(next: RideResponse): Promise<void> {
    setGiven(() => next)
    if (!save) return setStatus('failed')
    setStatus('idle')
    const ended = await save(next).then(
      () => 'kept' as const,
      (error) => {
        console.error('[ormelo:ui] could not keep how the ride felt', error)
        return 'failed' as const
      },
    )
    // a slower save of earlier answers says nothing about these
    if (latestGiven() === next) setStatus(ended)
  }

  return {
    response: newestResponse(known, given),
    status,
    ...(changed ? { changed } : {}),
    answer(answers) {
      const before = latest()
      const next = mergeRideResponse(before, answers, {
        now: instantOf(clock.now()),
        later: later && hadAnswers,
        rpeProposed: expectedRpe,
      })
      setChanged(before && changeOf(answers, before, next))
      void keep(next)
    },
    retry() {
      const answered = latest()
      if (latestGiven() && answered) void keep(answered)
    },
  }
}

function changeOf(answers: RideAnswers, from: RideResponse, to: RideResponse): FeltChange | undefined {
  const field = (Object.keys(answers) as FeltField[]).find(
    (name) => from[name] !== undefined && from[name] !== to[name],
  )
  return field && { field, from, to }
}
