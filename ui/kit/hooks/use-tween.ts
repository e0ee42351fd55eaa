import { useEffect, useRef, useState } from 'react'

/** How a value gets to its target: both ends of the way are 0 and 1. */
type Easing = (passed: number) => number

const easeOut: Easing = (passed) => 1 - (1 - passed) ** 3
export const easeInOut: Easing = (passed) => (passed < 0.5 ? 4 * passed ** 3 : 1 - (2 - 2 * passed) ** 3 / 2)

/** A value that moves to each new target, at once where the rider wants no motion. */
export function useTween(target: number, durationMs = 1200, easing = easeOut): number {
  const [value, setValue] = useState(target)
  const shown = useRef(target)
  useEffect(() => {
    const from = shown.current
    if (from === target) return
    const show = (next: number) => {
      shown.current = next
      setValue(next)
    }
    if (prefersReducedMotion()) {
      show(target)
      return
    }
    let frame = 0
    const start = performance.now()
    const step = (now: number) => {
      const passed = Math.min(1, Math.max(0, (now - start) / durationMs))
      show(passed === 1 ? target : from + (target - from) * easing(passed))
      if (passed < 1) frame = requestAnimationFrame(step)
    }
    frame = requestAnimationFrame(step)
    return () => cancelAnimationFrame(frame)
  }, [target, durationMs, easing])
  return value
}

export function prefersReducedMotion(): boolean {
  return matchMedia('(prefers-reduced-motion: reduce)').matches
}
