import { useState } from 'react'

/** The value as it was when it began to be held, and as it is while it isn't. */
export function useHeld<T>(value: T, isHeld: boolean): T {
  const [kept, keep] = useState<{ readonly value: T }>({ value })
  if (isHeld) return kept.value
  if (!Object.is(kept.value, value)) keep({ value })
  return value
}
