import { startTransition, useMemo, useRef } from 'react'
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
  readonly isLoading: boolean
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
  /** As many as the source gives in one answer. */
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
  /** How far the list that is on its way reaches. */
  const awaitedEnd = useRef<number>(undefined)

  const actions = useMemo(() => {
    const { operation, failure, moreFailure, pageSize, mostAtOnce = pageSize } = source
    async function read(wanted: Filter, offset: number, end: number) {
      const items: Item[] = []
      let from = offset
      let total = 0
      do {
        const part = await source.read(wanted, from, Math.min(end - from, mostAtOnce))
        items.push(...part.items)
        total = part.total
        from += mostAtOnce
      } while (from < Math.min(end, total))
      return { items, total }
    }
    async function load(
      wanted: Filter,
      end: number,
      before: readonly Item[] = [],
      offset = 0,
    ): Promise<void> {
      const stale = beginRequest()
      awaitedEnd.current = end
      const spec = offset === 0 ? { key: 'list', failure } : { key: 'more', failure: moreFailure }
      const result = await run({ ...spec, operation, stale }, () => read(wanted, offset, end))
      if (stale()) return
      awaitedEnd.current = undefined
      if (!result.ok) return
      const { items, total } = result.value
      // drawn between key presses: typing never waits for a list
      startTransition(() => setListed(() => ({ items: [...before, ...items], total, end, filter: wanted })))
    }
    const restart = (end: number) => {
      dismiss('more')
      void load(latestFilter(), end)
    }
    return {
      reload: () => restart(Math.max(awaitedEnd.current ?? latestListed()?.end ?? 0, pageSize)),
      changeFilter(next: Filter) {
        setFilter(() => next)
        restart(pageSize)
      },
      loadMore() {
        const shown = latestListed()
        if (!shown) return
        // a list that is on its way brings the next page along
        if (awaitedEnd.current !== undefined) restart(awaitedEnd.current + pageSize)
        // goes on from what is shown, also when the filter was changed since and its own list did not come
        else void load(shown.filter, shown.end + pageSize, shown.items, shown.end)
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
