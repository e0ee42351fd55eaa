import { useClock } from './hooks/use-clock.tsx'
import { useMountEffect } from './hooks/use-mount-effect.ts'

interface PollEveryProps {
  readonly everyMs: number
  /** From this moment on `onExpired` is called instead. */
  readonly until?: number
  readonly onPoll: () => void
  readonly onExpired?: () => void
}

/** Draws nothing: asks again at every tick, and whenever the rider comes back to the window. */
export function PollEvery({ everyMs, until, onPoll, onExpired }: PollEveryProps) {
  const clock = useClock()
  useMountEffect(() => {
    const poll = () => {
      if (until !== undefined && clock.now() >= until) onExpired?.()
      else onPoll()
    }
    const cancel = clock.scheduler.every(everyMs, poll)
    window.addEventListener('focus', poll)
    return () => {
      cancel()
      window.removeEventListener('focus', poll)
    }
  })
  return null
}
