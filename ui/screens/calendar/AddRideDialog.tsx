import { useState } from 'react'
import { formatRelativeShortDate, formatShortDate, weekdayName } from '#core/base/day-words.ts'
import { type Day, weekdayOf } from '#core/base/days.ts'
import type { WeekSlot } from '#core/contract/records/athlete-records.ts'
import type { ScheduledWorkout } from '#core/contract/records/calendar-records.ts'
import type { WorkoutSummary } from '#core/contract/records/library-views.ts'
import { dayMinutes, fitsWeekSlot, weekSlotOf } from '#core/schedule/usual-week.ts'
import { usualDayWords } from '#core/words/usual-day.ts'
import { slotFitLines, usualTimeLine } from '#core/words/usual-week.ts'
import { Dialog } from '../../kit/dialog/Dialog.tsx'
import { useMountEffect } from '../../kit/hooks/use-mount-effect.ts'
import { useObservableValue } from '../../kit/hooks/use-observable-value.ts'
import { MoreItems } from '../../kit/list/MoreItems.tsx'
import { stripFailurePrefix } from '../../kit/operations/strip-failure-prefix.ts'
import { useOperations } from '../../kit/operations/use-operations.ts'
import { usePlatform } from '../../parts/services/use-platform.tsx'
import {
  SimilarRideRow,
  useWorkoutList,
  WorkoutDetailSheet,
  WorkoutFilters,
  WorkoutListState,
} from '../workouts/index.ts'
import styles from './AddRideDialog.module.css'

interface AddRideDialogProps {
  readonly date: Day
  readonly today: Day
  readonly riderWeek: readonly WeekSlot[]
  readonly ftpWatts: number
  readonly onClose: () => void
  readonly onAdded: (row: ScheduledWorkout) => void
}

const failure = 'Couldn’t add this ride'

/** The library, to pick a ride for one day from. */
export function AddRideDialog({ date, today, riderWeek, ftpWatts, onClose, onAdded }: AddRideDialogProps) {
  const { workouts, schedule } = usePlatform()
  const library = useObservableValue(workouts.library)
  const list = useWorkoutList({ pageSize: 24, moreFailure: 'Couldn’t load workouts' })
  const { run, isPending, errorOf, dismiss } = useOperations()
  const [picked, setPicked] = useState<WorkoutSummary>()
  useMountEffect(() => {
    list.reload()
  })

  const weekday = weekdayOf(date)
  const slot = weekSlotOf(riderWeek, weekday)
  const minutes = dayMinutes(slot)
  const usual = minutes === undefined ? slot && usualDayWords(slot) : usualTimeLine(minutes, weekday)
  const rowSlot = minutes === undefined ? undefined : { seconds: minutes * 60, dayName: weekdayName(date) }
  const fit = picked && fitsWeekSlot(picked.durationSeconds, slot)
  const addError = errorOf('add')
  const { listed } = list

  const add = async (workout: Pick<WorkoutSummary, 'id'>) => {
    const result = await run({ key: 'add', operation: 'addWorkout', failure }, () =>
      schedule.addWorkout({ date, workoutId: workout.id }),
    )
    if (result.ok) onAdded(result.value)
  }

  return (
    <>
      <Dialog
        size="detail"
        title={`Add a ride to ${formatShortDate(date, today)}`}
        description={usual}
        trackAs="add-ride"
        trackData={{ date }}
        concealed={picked !== undefined}
        onClose={onClose}
      >
        <div className={styles.body}>
          <WorkoutFilters filters={list.filter} onChange={list.changeFilter} autoFocus />
          <WorkoutListState list={list} library={library} headingLevel={3} />
          {listed && listed.total > 0 && (
            <ul aria-label="Workouts">
              {listed.items.map((workout) => (
                <SimilarRideRow key={workout.id} workout={workout} slot={rowSlot} onPick={setPicked} />
              ))}
            </ul>
          )}
          <MoreItems list={list} label="Load more" />
        </div>
      </Dialog>
      {picked && (
        <WorkoutDetailSheet
          workout={picked}
          ftpWatts={ftpWatts}
          adding={{
            date,
            label: `Add to ${formatRelativeShortDate(date, today)}`,
            fitLines: fit && !fit.fits ? slotFitLines(fit, weekday) : [],
            busy: isPending('add'),
            error: addError && stripFailurePrefix(addError, failure),
            onAdd: add,
          }}
          onClose={() => {
            dismiss('add')
            setPicked(undefined)
          }}
        />
      )}
    </>
  )
}
