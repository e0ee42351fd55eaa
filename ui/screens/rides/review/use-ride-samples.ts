import { useCallback, useRef, useState } from 'react'
import { errorMessageOf } from '#core/base/errors.ts'
import type { RideWithSamples } from '#core/contract/records/ride-records.ts'
import { lacksLocalSamples } from '#core/training/rides/local-samples.ts'
import { useClock } from '../../../kit/hooks/use-clock.tsx'
import { useMountEffect } from '../../../kit/hooks/use-mount-effect.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'

type SamplesState =
  | { readonly status: 'here' }
  /** Slow once the rider would wonder. */
  | { readonly status: 'waiting'; readonly slow: boolean }
  | { readonly status: 'failed'; readonly message: string }

/** A ride to review, as far as it is known. */
export interface OpenedRide {
  readonly ride: RideWithSamples
  /** The ride as it is kept on this computer, when it takes a while to read. */
  readonly stored?: Promise<RideWithSamples> | undefined
}

export interface LoadedRide {
  /** With every second, once they are here. */
  readonly ride: RideWithSamples
  readonly state: SamplesState
  /** The seconds came while the rider was looking. */
  readonly arrived: boolean
  retry(): void
  /** The ride with every second; all who ask at once share one request. */
  whole(): Promise<RideWithSamples>
}

const slowMs = 1000
const loadFailure = 'Ormelo couldn’t load the full graph.'

/** A ride whose seconds may still have to come from the server. */
export function useRideSamples({ ride: given, stored }: OpenedRide): LoadedRide {
  const { rides } = usePlatform()
  const { scheduler } = useClock()
  const isLacking = lacksLocalSamples(given)
  const [ride, setRide] = useState(given)
  const [state, setState] = useState<SamplesState>(
    isLacking ? { status: 'waiting', slow: false } : { status: 'here' },
  )
  const loading = useRef<Promise<RideWithSamples>>(undefined)
  /** What the first load begins with; later ones read the ride again. */
  const first = useRef<RideWithSamples | Promise<RideWithSamples> | undefined>(stored ?? given)

  const whole = useCallback(() => {
    async function load(): Promise<RideWithSamples> {
      setState({ status: 'waiting', slow: false })
      const cancel = scheduler.after(slowMs, () => setState({ status: 'waiting', slow: true }))
      try {
        const kept = (await first.current) ?? (await rides.get(given.id)) ?? given
        const loaded = lacksLocalSamples(kept) ? { ...kept, ...(await rides.samples(kept.id)) } : kept
        setRide(loaded)
        setState({ status: 'here' })
        return loaded
      } catch (error) {
        loading.current = undefined
        first.current = undefined
        setState({ status: 'failed', message: errorMessageOf(error, loadFailure) })
        throw error
      } finally {
        cancel()
      }
    }
    if (!isLacking) return Promise.resolve(given)
    loading.current ??= load()
    return loading.current
  }, [rides, scheduler, given, isLacking])

  // the state says what went wrong
  const retry = () => void whole().catch(() => {})
  useMountEffect(() => {
    if (isLacking) retry()
  })
  return { ride, state, arrived: isLacking && state.status === 'here', retry, whole }
}
