/*
 * Keeps the app window in step with a ride through three independent effects: the ride screen, the
 * small form and the cue text. Each undoes its call when its own inputs change or the component
 * unmounts, so a new cue does not reset the ride screen. Without a window on the platform, none of
 * them does anything.
 */
import { useEffect } from 'react'
import type { WindowMode } from '#core/contract/bridge.ts'
import type { Ride } from '#platform/ride/ride-controller.ts'
import type { RideSnapshot } from '#platform/ride/ride-snapshot.ts'
import { usePlatform } from '../kit/hooks/use-platform.tsx'

const longestCue = 500

/** Tells the window what is ridden: its menu, its small form and the text above that follow the ride. */
export function useRideWindow(ride: Ride, snapshot: RideSnapshot, mode: WindowMode): void {
  const { window } = usePlatform()
  const { hasHeartSteps } = ride.facts
  const isOpen = isRideOpen(snapshot)
  // A blank text trims to an empty string, which counts as no cue below.
  const cue = mode === 'minimal' && isOpen ? snapshot.text?.trim().slice(0, longestCue) : undefined

  useEffect(() => {
    if (!window) return
    attempt(window.setRideScreen(true, hasHeartSteps))
    return () => attempt(window.setRideScreen(false))
  }, [window, hasHeartSteps])

  useEffect(() => {
    if (!window || !isOpen) return
    attempt(window.setMinimalAvailable(true))
    return () => attempt(window.setMinimalAvailable(false))
  }, [window, isOpen])

  useEffect(() => {
    if (!window || !cue) return
    attempt(window.showCue(cue))
    return () => attempt(window.hideCue())
  }, [window, cue])
}

/** Until it ends; what follows is its end view. */
export function isRideOpen({ phase }: RideSnapshot): boolean {
  return phase === 'waiting' || phase === 'riding' || phase === 'paused'
}

/**
 * A rejected call is only logged, so a window that fails to follow cannot disturb the ride.
 */
function attempt(call: Promise<void>): void {
  call.catch((error: unknown) => console.error('[ormelo:ui] the window did not follow the ride', error))
}
