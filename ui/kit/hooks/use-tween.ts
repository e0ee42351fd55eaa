import { useEffect, useRef, useState } from 'react'

const durationMs = 1200

/** A value that moves to each new target, at once where the rider wants no motion. */
export function useTween(target: number): number {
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
      show(passed === 1 ? target : from + (target - from) * (1 - (1 - passed) ** 3))
      if (passed < 1) frame = requestAnimationFrame(step)
    }
    frame = requestAnimationFrame(step)
    return () => cancelAnimationFrame(frame)
  }, [target])
  return value
}

export function prefersReducedMotion(): boolean {
  return matchMedia('(prefers-reduced-motion: reduce)').matches
}
