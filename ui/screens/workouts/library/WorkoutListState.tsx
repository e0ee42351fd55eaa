import type { LibraryImportStatus } from '#core/contract/records/session-state.ts'
import { countNoun } from '#core/words/numbers.ts'
import { clearedFilter, isLibraryFilterActive } from '#core/workouts/library-filter.ts'
import { EmptyState } from '../../../kit/EmptyState.tsx'
import { LoadingLine } from '../../../kit/LoadingLine.tsx'
import { NoMatches } from '../../../kit/list/NoMatches.tsx'
import { FailedNotice } from '../../../kit/operations/FailedNotice.tsx'
import { VisuallyHidden } from '../../../kit/VisuallyHidden.tsx'
import { listFailure, type WorkoutList } from './use-workout-list.ts'

interface WorkoutListStateProps {
  readonly list: WorkoutList
  readonly library: LibraryImportStatus
  readonly headingLevel?: 2 | 3
}

/** Says what came of a search, and stands in place of workouts when there are none: why, or that they load. */
export function WorkoutListState(props: WorkoutListStateProps) {
  const { listed } = props.list
  return (
    <>
      <VisuallyHidden>
        <span role="status">
          {listed && (listed.total === 0 ? 'No workouts' : countNoun(listed.total, 'workout', 'workouts'))}
        </span>
      </VisuallyHidden>
      <WithoutWorkouts {...props} />
    </>
  )
}

function WithoutWorkouts({ list, library, headingLevel = 2 }: WorkoutListStateProps) {
  const { listed, error, isLoading, filter, changeFilter, reload } = list
  if (error) return <FailedNotice failure={listFailure} error={error} onRetry={reload} />
  if (!listed) {
    return isLoading && <LoadingLine>Loading workouts…</LoadingLine>
  }
  if (listed.total > 0) return null
  if (isLibraryFilterActive(listed.filter)) {
    return (
      <NoMatches
        title="No workouts match"
        headingLevel={headingLevel}
        onClear={() => changeFilter(clearedFilter(filter))}
      >
        Try fewer words, another zone or a different length.
      </NoMatches>
    )
  }
  return (
    <EmptyState title="No workouts yet" headingLevel={headingLevel}>
      {library.state === 'importing'
        ? 'Your workouts are on their way. They show up here when the download finishes.'
        : 'They arrive when your account first syncs.'}
    </EmptyState>
  )
}
