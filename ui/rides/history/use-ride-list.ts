import { startTransition, useMemo, useRef } from 'react'
import type { Ride } from '#core/contract/ride-records.ts'
import { clamp } from '#core/training/statistics.ts'
import { useMountEffect } from '../../kit/hooks/use-mount-effect.ts'
import { usePlatform } from '../../kit/hooks/use-platform.tsx'
import { useStateWithLatest } from '../../kit/hooks/use-state-with-latest.ts'
import type { PagedList } from '../../kit/list/MoreItems.tsx'
import { useOperations } from '../../kit/operations/use-operations.ts'
import { noRidesFilter, type RidesFilter, ridesQuery } from './rides-filter.ts'

/** Rides as far as they are listed, with the filter that they answer. */
export interface ListedRides {
  readonly items: readonly Ride[]
  readonly total: number
  readonly filter: RidesFilter
}

export interface RideList extends PagedList {
  readonly filter: RidesFilter
  readonly listed?: ListedRides
  readonly error?: string
  changeFilter(filter: RidesFilter): void
  reload(): void
}

export const listFailure = "Couldn't load your rides"
const pageSize = 50
/** As many as one request may ask for. */
const mostAtOnce = 200

/** The history a page at a time, read again whenever a ride may have changed. Only the latest answer counts. */
export function useRideList(): RideList {
  const { rides } = usePlatform()
  const { run, isPending, errorOf, dismiss } = useOperations()
  const [filter, setFilter, latestFilter] = useStateWithLatest(noRidesFilter)
  const [listed, setListed, latestListed] = useStateWithLatest<ListedRides | undefined>(undefined)
  const requests = useRef(0)

  const actions = useMemo(() => {
    async function load(wanted: RidesFilter, before: readonly Ride[], limit: number): Promise<void> {
      requests.current += 1
      const request = requests.current
      const isStale = () => request !== requests.current
      const isFirst = before.length === 0
      const result = await run(
        {
          key: isFirst ? 'list' : 'more',
          operation: 'listRides',
          failure: isFirst ? listFailure : "Couldn't load more rides",
          stale: isStale,
        },
        () => rides.list({ ...ridesQuery(wanted), offset: before.length, limit }),
      )
      if (!result.ok || isStale()) return
      const { items, total } = result.value
      // drawn between key presses: typing never waits for a list
      startTransition(() => setListed(() => ({ items: [...before, ...items], total, filter: wanted })))
    }
    return {
      reload() {
        const shown = latestListed()?.items.length ?? 0
        void load(latestFilter(), [], clamp(shown, pageSize, mostAtOnce))
      },
      changeFilter(next: RidesFilter) {
        setFilter(() => next)
        dismiss('more')
        void load(next, [], pageSize)
      },
      loadMore() {
        const shown = latestListed()
        if (shown) void load(shown.filter, shown.items, pageSize)
      },
      dismissMoreError: () => dismiss('more'),
    }
  }, [rides, run, dismiss, setFilter, latestFilter, setListed, latestListed])

  useMountEffect(() => {
    actions.reload()
    return rides.version.subscribe(actions.reload)
  })

  return {
    ...actions,
    filter,
    listed,
    isLoading: isPending('list'),
    isLoadingMore: isPending('more'),
    error: errorOf('list'),
    moreError: errorOf('more'),
  }
}
