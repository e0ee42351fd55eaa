import { useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { orLog } from '#core/base/or-log.ts'
import type { ServicesRecord } from '#platform/services-record.ts'
import { useClock } from '../../kit/hooks/use-clock.tsx'
import { useLatestRequest } from '../../kit/hooks/use-latest-request.ts'
import { useObservableValue } from '../../kit/hooks/use-observable-value.ts'
import { useOperations } from '../../kit/operations/use-operations.ts'
import { usePlatform } from '../../parts/services/use-platform.tsx'
import { type HomeData, loadHome } from './load-home.ts'
import { useDayRollover } from './use-day-rollover.ts'

export interface Home {
  /** The last that was read well. */
  readonly data: HomeData | undefined
  readonly error: string | undefined
  /** Settles once the newest reading is shown. */
  readonly reload: () => Promise<void>
}

interface EarlyReading {
  readonly version: number
  readonly reading: Promise<HomeData>
  data?: HomeData
}

/** What the page began to read before it was first drawn. */
const early = new WeakMap<object, EarlyReading>()

/** At the page's start: Today then needs no loading look. Settles when all was read. */
export function readHomeEarly(services: ServicesRecord, now: number): Promise<void> {
  const own: EarlyReading = { version: services.rides.version.get(), reading: loadHome(services, now) }
  early.set(services, own)
  return own.reading.then(
    (data) => {
      own.data = data
    },
    // told by Today, which waits for the same reading
    () => {},
  )
}

/** For as long as no ride or plan changes. */
function earlyReading(services: ServicesRecord): EarlyReading | undefined {
  const own = early.get(services)
  return own?.version === services.rides.version.get() ? own : undefined
}

/** The rider's training around today, read anew whenever something of it may have changed. */
export function useHome(): Home {
  const services = usePlatform()
  const clock = useClock()
  const { run, errorOf } = useOperations()
  const [data, setData] = useState(() => earlyReading(services)?.data)
  const beginRequest = useLatestRequest()
  const newest = useRef<Promise<void>>(undefined)
  const reload = useCallback(() => {
    const stale = beginRequest()
    const spec = { key: 'load', operation: 'loadHome', failure: 'Couldn’t load your training', stale }
    const begun = earlyReading(services)
    early.delete(services)
    const own = run(spec, () => begun?.reading ?? loadHome(services, clock.now())).then((result) => {
      if (stale()) return newest.current
      if (result.ok) setData(result.value)
      return undefined
    })
    newest.current = own
    return own
  }, [run, services, clock, beginRequest])

  // the day is drawn first: the rider's numbers take longer to work out than it takes to read
  const { baseline } = services
  useEffect(() => {
    if (!data) return
    const { testPlannedToday } = data
    void orLog(baseline.refresh({ testPlannedToday }), '[ormelo:ui] could not work out the rider’s numbers')
  }, [data, baseline])

  const plan = useObservableValue(services.schedule.active)
  const rides = useObservableValue(services.rides.version)
  const proposal = useObservableValue(services.missed.proposal)
  const made = useObservableValue(services.bends.made)
  const changes = made.map(({ id, updatedAt }) => `${id} ${updatedAt}`).join()
  // asked for before the page is painted, which takes as long as the answer
  // biome-ignore lint/correctness/useExhaustiveDependencies: each of these says that the calendar changed
  useLayoutEffect(() => void reload(), [reload, plan, rides, proposal, changes])
  useDayRollover(data?.today, reload)
  return { data, error: errorOf('load'), reload }
}
