import { useCallback, useRef } from 'react'

/** Begins a request. The answer tells, at any time, whether a later one has taken its place. */
export function useLatestRequest(): () => () => boolean {
  const latest = useRef(0)
  return useCallback(() => {
    latest.current += 1
    const own = latest.current
    return () => own !== latest.current
  }, [])
}
