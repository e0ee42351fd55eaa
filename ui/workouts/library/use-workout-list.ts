import { startTransition, useMemo, useRef } from 'react'
import type { WorkoutSummary } from '#core/contract/library-views.ts'
import { defaultLibraryFilter, type LibraryFilter, libraryQuery } from '#core/workouts/library-filter.ts'
import { usePlatform } from '../../kit/hooks/use-platform.tsx'
import { useStateWithLatest } from '../../kit/hooks/use-state-with-latest.ts'
import { useOperations } from '../../kit/operations/use-operations.ts'

/** Workouts as far as they are listed, with the filter that they answer. */
export interface ListedWorkouts {
  readonly items: readonly WorkoutSummary[]
  readonly total: number
  readonly filter: LibraryFilter
}

export interface WorkoutList {
  readonly filter: LibraryFilter
  readonly listed?: ListedWorkouts
  readonly isLoading: boolean
  readonly isLoadingMore: boolean
  readonly error?: string
  readonly moreError?: string
  changeFilter(filter: LibraryFilter): void
  /** Lists from the start, with the filter as it is by then. */
  reload(): void
  loadMore(): void
  dismissMoreError(): void
}

/** The library a page at a time. Only the answer to the latest request is shown. */
export function useWorkoutList({
  pageSize,
  moreFailure,
}: {
  readonly pageSize: number
  readonly moreFailure: string
}): WorkoutList {
  const { workouts } = usePlatform()
  const { run, isPending, errorOf, dismiss } = useOperations()
  const [filter, setFilter, latestFilter] = useStateWithLatest(defaultLibraryFilter)
  const [listed, setListed, latestListed] = useStateWithLatest<ListedWorkouts | undefined>(undefined)
  const requests = useRef(0)

  const actions = useMemo(() => {
    async function load(wanted: LibraryFilter, before: readonly WorkoutSummary[]): Promise<void> {
      requests.current += 1
      const request = requests.current
      const isStale = () => request !== requests.current
      const isFirst = before.length === 0
      const result = await run(
        {
          key: isFirst ? 'list' : 'more',
          operation: 'listWorkouts',
          failure: isFirst ? "Couldn't load workouts" : moreFailure,
          stale: isStale,
        },
        () => workouts.list(libraryQuery(wanted, before.length, pageSize)),
      )
      if (!result.ok || isStale()) return
      const { items, total } = result.value
      // drawn between key presses: typing never waits for a list
      startTransition(() => setListed(() => ({ items: [...before, ...items], total, filter: wanted })))
    }
    const reload = () => {
      dismiss('more')
      void load(latestFilter(), [])
    }
    return {
      reload,
      changeFilter(next: LibraryFilter) {
        setFilter(() => next)
        reload()
      },
      loadMore() {
        const shown = latestListed()
        // goes on from what is shown, also when the filter was changed since and its own list did not come
        if (shown) void load(shown.filter, shown.items)
      },
      dismissMoreError: () => dismiss('more'),
    }
  }, [workouts, run, dismiss, pageSize, moreFailure, setFilter, latestFilter, setListed, latestListed])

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
