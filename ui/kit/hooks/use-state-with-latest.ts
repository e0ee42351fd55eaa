import { useCallback, useRef, useState } from 'react'

/** A state whose latest value can be read and built upon before the next drawing. */
export function useStateWithLatest<T>(
  initial: T,
): readonly [value: T, change: (next: (latest: T) => T) => void, latest: () => T] {
  const [value, setValue] = useState(initial)
  const current = useRef(initial)
  const change = useCallback((next: (latest: T) => T) => {
    current.current = next(current.current)
    setValue(current.current)
  }, [])
  const latest = useCallback(() => current.current, [])
  return [value, change, latest]
}
