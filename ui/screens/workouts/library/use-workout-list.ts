import { useMemo } from 'react'
import type { WorkoutSummary } from '#core/contract/records/library-views.ts'
import { defaultLibraryFilter, type LibraryFilter, libraryQuery } from '#core/workouts/library-filter.ts'
import { type FilteredList, type ListSource, useFilteredList } from '../../../kit/list/use-filtered-list.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'

export type WorkoutList = FilteredList<WorkoutSummary, LibraryFilter>

export const listFailure = 'Couldn’t load workouts'

export function useWorkoutList({
  pageSize,
  moreFailure,
}: Pick<ListSource<WorkoutSummary, LibraryFilter>, 'pageSize' | 'moreFailure'>): WorkoutList {
  const { workouts } = usePlatform()
  const source = useMemo(
    () => ({
      operation: 'listWorkouts',
      failure: listFailure,
      moreFailure,
      pageSize,
      mostAtOnce: 200,
      read: (filter: LibraryFilter, offset: number, limit: number) =>
        workouts.list(libraryQuery(filter, offset, limit)),
    }),
    [workouts, pageSize, moreFailure],
  )
  return useFilteredList(source, defaultLibraryFilter)
}
