import { useCallback, useRef, useState } from 'react'
import { errorMessageOf } from '#core/base/errors.ts'
import type { RideWithSamples } from '#core/contract/ride-records.ts'
import { lacksLocalSamples } from '#core/training/local-samples.ts'
import { useClock } from '../../kit/hooks/use-clock.tsx'
import { useMountEffect } from '../../kit/hooks/use-mount-effect.ts'
import { usePlatform } from '../../kit/hooks/use-platform.tsx'

export type SamplesState =
  | { readonly status: 'here' }
  /** Slow once the rider would wonder. */
  | { readonly status: 'waiting'; readonly slow: boolean }
  | { readonly status: 'failed'; readonly message: string }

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

/** A ride whose seconds may still have to come from the server. */
export function useRideSamples(given: RideWithSamples): LoadedRide {
  const { rides } = usePlatform()
  const { scheduler } = useClock()
  const isLacking = lacksLocalSamples(given)
  const [ride, setRide] = useState(given)
  const [state, setState] = useState<SamplesState>(
    isLacking ? { status: 'waiting', slow: false } : { status: 'here' },
  )
  const loading = useRef<Promise<RideWithSamples>>(undefined)

  const whole = useCallback(() => {
    async function load(): Promise<RideWithSamples> {
      setState({ status: 'waiting', slow: false })
      const cancel = scheduler.after(slowMs, () => setState({ status: 'waiting', slow: true }))
      try {
        const loaded = { ...given, ...(await rides.samples(given.id)) }
        setRide(loaded)
        setState({ status: 'here' })
        return loaded
      } catch (error) {
        loading.current = undefined
        setState({ status: 'failed', message: errorMessageOf(error) })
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
