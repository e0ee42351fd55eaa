import { useCallback, useEffect, useLayoutEffect, useState } from 'react'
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
  readonly reload: () => void
}

/** What was read before the page was first drawn, for as long as no ride or plan changes. */
const readAhead = new WeakMap<object, { readonly data: HomeData; readonly version: number }>()
const longestAheadMs = 200

/** At the page's start: Today then needs no loading look, unless the disk is slow. */
export async function readHomeAhead(services: ServicesRecord, now: number): Promise<void> {
  const version = services.rides.version.get()
  const tooLate = new Promise<undefined>((resolve) => {
    setTimeout(resolve, longestAheadMs)
  })
  // Today itself tells of a failure, when it reads again
  const data = await Promise.race([loadHome(services, now).catch(() => undefined), tooLate])
  if (data) readAhead.set(services, { data, version })
}

function homeAhead(services: ServicesRecord): HomeData | undefined {
  const ahead = readAhead.get(services)
  return ahead?.version === services.rides.version.get() ? ahead.data : undefined
}

/** The rider's training around today, read anew whenever something of it may have changed. */
export function useHome(): Home {
  const services = usePlatform()
  const clock = useClock()
  const { run, errorOf } = useOperations()
  const [data, setData] = useState(() => homeAhead(services))
  const beginRequest = useLatestRequest()
  const reload = useCallback(() => {
    const stale = beginRequest()
    const spec = { key: 'load', operation: 'loadHome', failure: 'Couldn’t load your training', stale }
    void run(spec, () => loadHome(services, clock.now())).then((result) => {
      if (result.ok && !stale()) setData(result.value)
    })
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
  useLayoutEffect(() => {
    const isThere = homeAhead(services) !== undefined
    readAhead.delete(services)
    if (!isThere) reload()
  }, [reload, plan, rides, proposal, changes])
  useDayRollover(data?.today, reload)
  return { data, error: errorOf('load'), reload }
}
