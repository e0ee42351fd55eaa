import { useEffect } from 'react'

/** Runs the effect once, when the component is first shown, and its clean-up when it goes. */
export function useMountEffect(effect: () => undefined | (() => void)): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: what the first drawing gave stays in force
  useEffect(effect, [])
}
