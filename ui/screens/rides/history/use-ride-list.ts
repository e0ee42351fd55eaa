import { useMemo } from 'react'
import type { Ride } from '#core/contract/records/ride-records.ts'
import { useMountEffect } from '../../../kit/hooks/use-mount-effect.ts'
import { type FilteredList, useFilteredList } from '../../../kit/list/use-filtered-list.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import { noRidesFilter, type RidesFilter, ridesQuery } from './rides-filter.ts'

export type RideList = FilteredList<Ride, RidesFilter>

export const listFailure = 'Couldn’t load your rides'

/** The history, read again whenever a ride may have changed. */
export function useRideList(): RideList {
  const { rides } = usePlatform()
  const source = useMemo(
    () => ({
      operation: 'listRides',
      failure: listFailure,
      moreFailure: 'Couldn’t load more rides',
      pageSize: 50,
      mostAtOnce: 200,
      read: (filter: RidesFilter, offset: number, limit: number) =>
        rides.list({ ...ridesQuery(filter), offset, limit }),
    }),
    [rides],
  )
  const list = useFilteredList(source, noRidesFilter)
  useMountEffect(() => {
    list.reload()
    return rides.version.subscribe(list.reload)
  })
  return list
}
