import { useEffect } from 'react'
import { orLog } from '#core/base/or-log.ts'
import { cueLengthLimit } from '#core/contract/records/limits.ts'
import type { LiveRide } from '#platform/ride/ride-controller.ts'
import { usePlatform } from '../../parts/services/use-platform.tsx'

/**
 * Lets the window follow the ride: its menu, the strip that it can shrink to until the ride ends, and the
 * text above that strip.
 */
export function useRideWindow(ride: LiveRide, text: string | undefined, isOpen: boolean): void {
  const { window } = usePlatform()
  const { hasHeartSteps } = ride.facts
  const cue = isOpen ? text?.trim().slice(0, cueLengthLimit) : undefined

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

function attempt(call: Promise<void>): void {
  void orLog(call, '[ormelo:ui] the window did not follow the ride')
}
