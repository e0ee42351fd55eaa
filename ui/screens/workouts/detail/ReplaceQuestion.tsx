import { formatShortDate } from '#core/base/day-words.ts'
import type { Workout } from '#core/contract/records/workout-records.ts'
import { logFitAction } from '#platform/rider/log-fit-action.ts'
import { ConfirmDialog } from '../../../kit/dialog/ConfirmDialog.tsx'
import { useToday } from '../../../kit/hooks/use-clock.tsx'
import { stripFailurePrefix } from '../../../kit/operations/strip-failure-prefix.ts'
import { useOperations } from '../../../kit/operations/use-operations.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import type { PlannedDetail } from './detail-props.ts'

const failure = 'Couldn’t replace the workout'

/** Asks before another workout takes a planned one's place. */
export function ReplaceQuestion({
  planned: { row, line, fit },
  name,
  workout,
  ridesNext,
  onReplaced,
  onCancel,
}: {
  readonly planned: PlannedDetail
  /** Of the planned workout. */
  readonly name: string
  readonly workout: Workout
  readonly ridesNext: boolean
  readonly onReplaced: () => void
  readonly onCancel: () => void
}) {
  const { bends, week } = usePlatform()
  const { run, isPending, errorOf } = useOperations()
  const error = errorOf('replace')
  const today = useToday()

  const replace = async () => {
    const result = await run({ key: 'replace', operation: 'replaceWorkout', failure }, () =>
      bends.chooseWorkout(row.id, workout.id),
    )
    if (!result.ok) return
    if (fit && workout.durationSeconds < fit.plannedSeconds) logFitAction(week, row.id, fit, 'swapped')
    onReplaced()
  }

  return (
    <ConfirmDialog
      title={`Replace ${name}?`}
      trackAs="row-without-workout"
      description={
        <>
          {formatShortDate(line.date, today)}. <strong>{workout.name}</strong> takes its place on the calendar
          {ridesNext && ', and saving the ride marks the day done'}.
          {row.scheduleId && ' The plan’s other days don’t change.'}
        </>
      }
      primary={{ label: ridesNext ? 'Replace and ride' : 'Replace', onClick: replace }}
      secondary={{ label: 'Cancel', onClick: onCancel }}
      error={error && stripFailurePrefix(error, failure)}
      busy={isPending('replace')}
    />
  )
}
