import { useEffect, useState } from 'react'
import { nightTrackers, type TrackerNights } from '#core/schedule/tracker-readings.ts'
import type { ServicesRecord } from '#platform/services-record.ts'
import { useObservableValue } from '../../../kit/hooks/use-observable-value.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'

const mostNights = 5000

/** The rider's nights by tracker, read again when they change. Both are empty while they load. */
export function useTrackerNights(): {
  readonly trackers?: readonly TrackerNights[]
  readonly failed?: true
} {
  const { integrations, nights } = usePlatform()
  const version = useObservableValue(nights.version)
  const [result, setResult] = useState<ReturnType<typeof useTrackerNights>>({})
  // biome-ignore lint/correctness/useExhaustiveDependencies: the version tells that there is something new
  useEffect(() => {
    let current = true
    readTrackerNights({ integrations, nights }).then(
      (trackers) => {
        if (current) setResult({ trackers })
      },
      (error) => {
        console.error('[ormelo:ui] could not read the nights', error)
        if (current) setResult((before) => (before.trackers ? before : { failed: true }))
      },
    )
    return () => {
      current = false
    }
  }, [integrations, nights, version])
  return result
}

async function readTrackerNights({
  integrations,
  nights,
}: Pick<ServicesRecord, 'integrations' | 'nights'>): Promise<TrackerNights[]> {
  const [corrections, ...days] = await Promise.all([
    nights.corrections(),
    ...nightTrackers.map((tracker) => integrations.wellness(tracker, mostNights)),
  ])
  const wrong = new Set(corrections.map(({ provider, day }) => `${provider} ${day}`))
  return nightTrackers.map((tracker, index) => ({
    tracker,
    nights: (days[index] ?? []).map((night) => ({ ...night, wrong: wrong.has(`${tracker} ${night.day}`) })),
  }))
}
