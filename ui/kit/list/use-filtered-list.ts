import { startTransition, useMemo } from 'react'
import { clamp } from '#core/base/statistics.ts'
import { useLatestRequest } from '../hooks/use-latest-request.ts'
import { useStateWithLatest } from '../hooks/use-state-with-latest.ts'
import { useOperations } from '../operations/use-operations.ts'
import type { PagedList } from './MoreItems.tsx'

/** Items as far as they are listed, with the filter that they answer. */
interface ListedItems<Item, Filter> {
  readonly items: readonly Item[]
  readonly total: number
  /** How far the source was read: what it can't read is missing among the items. */
  readonly end: number
  readonly filter: Filter
}

export interface FilteredList<Item, Filter> extends PagedList {
  readonly filter: Filter
  readonly listed?: ListedItems<Item, Filter> | undefined
  readonly error?: string | undefined
  changeFilter(filter: Filter): void
  /** Lists from the start, with the filter as it is by then. */
  reload(): void
}

/** Where a list comes from. The same one as long as nothing of it changes. */
export interface ListSource<Item, Filter> {
  readonly operation: string
  readonly failure: string
  readonly moreFailure: string
  readonly pageSize: number
  /** As many as one reload may ask for, when the rider has listed more than a page. */
  readonly mostAtOnce?: number
  read(
    filter: Filter,
    offset: number,
    limit: number,
  ): Promise<{ readonly items: readonly Item[]; readonly total: number }>
}

/** A long list a page at a time. Only the answer to the latest request is shown. */
export function useFilteredList<Item, Filter>(
  source: ListSource<Item, Filter>,
  everything: Filter,
): FilteredList<Item, Filter> {
  const { run, isPending, errorOf, dismiss } = useOperations()
  const [filter, setFilter, latestFilter] = useStateWithLatest(everything)
  const [listed, setListed, latestListed] = useStateWithLatest<ListedItems<Item, Filter> | undefined>(
    undefined,
  )
  const beginRequest = useLatestRequest()

  const actions = useMemo(() => {
    const { operation, failure, moreFailure, pageSize, mostAtOnce = pageSize } = source
    async function load(
      wanted: Filter,
      limit: number,
      before: readonly Item[] = [],
      offset = 0,
    ): Promise<void> {
      const stale = beginRequest()
      const spec = offset === 0 ? { key: 'list', failure } : { key: 'more', failure: moreFailure }
      const result = await run({ ...spec, operation, stale }, () => source.read(wanted, offset, limit))
      if (!result.ok || stale()) return
      const { items, total } = result.value
      // drawn between key presses: typing never waits for a list
      startTransition(() =>
        setListed(() => ({ items: [...before, ...items], total, end: offset + limit, filter: wanted })),
      )
    }
    const restart = (limit: number) => {
      dismiss('more')
      void load(latestFilter(), limit)
    }
    return {
      reload: () => restart(clamp(latestListed()?.end ?? 0, pageSize, mostAtOnce)),
      changeFilter(next: Filter) {
        setFilter(() => next)
        restart(pageSize)
      },
      loadMore() {
        const shown = latestListed()
        // goes on from what is shown, also when the filter was changed since and its own list did not come
        if (shown) void load(shown.filter, pageSize, shown.items, shown.end)
      },
      dismissMoreError: () => dismiss('more'),
    }
  }, [source, run, dismiss, beginRequest, setFilter, latestFilter, setListed, latestListed])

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
