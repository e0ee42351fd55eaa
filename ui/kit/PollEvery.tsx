import { useEffect, useEffectEvent, useRef } from 'react'
import { useClock } from './hooks/use-clock.tsx'

interface PollEveryProps {
  readonly everyMs: number
  /** From this moment on `onExpired` is called instead. */
  readonly until?: number | undefined
  /** A promise is waited for: on a dead line, questions would pile up. */
  readonly onPoll: () => unknown
  readonly onExpired?: () => unknown
}

/** Draws nothing: asks again at every tick, and whenever the rider comes back to the window. */
export function PollEvery({ everyMs, until, onPoll, onExpired }: PollEveryProps) {
  const clock = useClock()
  const isAsking = useRef(false)
  const poll = useEffectEvent(async () => {
    if (isAsking.current) return
    isAsking.current = true
    try {
      await (until !== undefined && clock.now() >= until ? onExpired?.() : onPoll())
    } finally {
      isAsking.current = false
    }
  })
  useEffect(() => {
    const ask = () => void poll()
    const cancel = clock.scheduler.every(everyMs, ask)
    window.addEventListener('focus', ask)
    return () => {
      cancel()
      window.removeEventListener('focus', ask)
    }
  }, [clock, everyMs])
  return null
}
