import { useEffect, useRef, useState } from 'react'
import type { ReadableValue } from '#core/base/observable-value.ts'
import { hasNightsSource } from '#core/schedule/nights-data.ts'
import { nightTrackers } from '#core/schedule/tracker-readings.ts'
import { useObservableValue } from '../kit/hooks/use-observable-value.ts'
import { usePlatform } from '../parts/services/use-platform.tsx'
import type { Route, ScreenName } from '../parts/way/routes.ts'

/** Whether there is anything to show of the rider's nights: a night, or a tracker that will send one. */
export function useNightsSource(route: ReadableValue<Route>): boolean {
  const { integrations, nights, auth } = usePlatform()
  const version = useObservableValue(nights.version)
  const connectionsLeft = useTimesLeft(route, 'integrations')

  const hasNights = useLatestAnswer(async () => {
    const latest = await Promise.all(nightTrackers.map((tracker) => integrations.wellness(tracker, 1)))
    return latest.some((days) => days.length > 0)
  }, version)
  // trackers are connected and disconnected on that screen
  const hasTracker = useLatestAnswer(async () => {
    // without an account there is no tracker to ask for
    return auth.session.get().state === 'signedIn' && hasNightsSource(await integrations.list())
  }, connectionsLeft)
  return hasNights || hasTracker
}

function useTimesLeft(route: ReadableValue<Route>, screen: ScreenName): number {
  const [times, setTimes] = useState(0)
  useEffect(() => {
    let before = route.get().screen
    return route.subscribe(({ screen: now }) => {
      if (before === screen && now !== screen) setTimes((count) => count + 1)
      before = now
    })
  }, [route, screen])
  return times
}

/** Asks at first and whenever `occasion` changes. A failed question keeps the answer before it. */
function useLatestAnswer(ask: () => Promise<boolean>, occasion: unknown): boolean {
  const [answer, setAnswer] = useState(false)
  const latest = useRef(ask)
  latest.current = ask
  // biome-ignore lint/correctness/useExhaustiveDependencies: the occasion is what makes it ask again
  useEffect(() => {
    let current = true
    latest.current().then(
      (next) => {
        if (current) setAnswer(next)
      },
      () => {},
    )
    return () => {
      current = false
    }
  }, [occasion])
  return answer
}
