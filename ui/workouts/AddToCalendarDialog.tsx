import { useState } from 'react'
import { type Day, mondayOf } from '#core/base/days.ts'
import type { ScheduledWorkout } from '#core/contract/calendar-records.ts'
import type { WorkoutSummary } from '#core/contract/library-views.ts'
import { isPause } from '#core/schedule/missed/pause.ts'
import { formatRelativeShortDate } from '#core/words/days.ts'
import { zoneName } from '#core/words/zones.ts'
import { formatShortDuration } from '#platform/ride/calendar-words.ts'
import { Button } from '../kit/Button.tsx'
import { PickDay } from '../kit/days/PickDay.tsx'
import { Dialog } from '../kit/dialog/Dialog.tsx'
import { DialogActions } from '../kit/dialog/DialogActions.tsx'
import { useToday } from '../kit/hooks/use-clock.tsx'
import { useObservableValue } from '../kit/hooks/use-observable-value.ts'
import { usePlatform } from '../kit/hooks/use-platform.tsx'
import { Notice } from '../kit/Notice.tsx'
import { stripFailurePrefix } from '../kit/operations/strip-failure-prefix.ts'
import { useOperations } from '../kit/operations/use-operations.ts'

export interface AddToCalendarDialogProps {
  readonly workout: Pick<WorkoutSummary, 'id' | 'name' | 'durationSeconds' | 'dominantZone'>
  readonly onClose: () => void
  readonly onAdded: (row: ScheduledWorkout) => void
}

const failure = "Couldn't add this ride"

/** Puts a workout of the library on a day. */
export function AddToCalendarDialog({ workout, onClose, onAdded }: AddToCalendarDialogProps) {
  const { schedule, week } = usePlatform()
  const { run, isPending, errorOf, dismiss } = useOperations()
  const slots = useObservableValue(week.week)
  const today = useToday()
  const [day, setDay] = useState<Day>()
  const isAdding = isPending('add')
  const error = errorOf('add')

  const add = async (date: Day) => {
    const result = await run({ key: 'add', operation: 'addWorkout', failure }, () =>
      schedule.addWorkout({ date, workoutId: workout.id }),
    )
    if (result.ok) onAdded(result.value)
  }

  return (
    <Dialog
      size="paused"
      title={
        <>
          Add <em>{workout.name}</em> to your calendar
        </>
      }
      trackAs="add-to-calendar"
      description={`${formatShortDuration(workout.durationSeconds)} · ${zoneName(workout.dominantZone)}`}
      closeButton={false}
      dismissible={!isAdding}
      onClose={onClose}
    >
      <PickDay
        label="Add to"
        ride={{ durationSeconds: workout.durationSeconds }}
        today={today}
        slots={slots}
        start={mondayOf(today)}
        paged
        takesDaysOff={({ planBreak }) => !planBreak || !isPause(planBreak)}
        value={day}
        onPick={(picked) => {
          dismiss('add')
          setDay(picked)
        }}
      />
      {error && (
        <Notice tone="error" title={`${failure}. Try again.`}>
          {stripFailurePrefix(error, failure)}
        </Notice>
      )}
      <DialogActions>
        <Button size="dialog" disabled={isAdding} onClick={onClose}>
          Cancel
        </Button>
        <Button
          size="dialog"
          variant="primary"
          disabled={!day}
          loading={isAdding}
          data-track="add-to-calendar"
          onClick={() => day && add(day)}
        >
          {day ? `Add to ${formatRelativeShortDate(day, today)}` : 'Add'}
        </Button>
      </DialogActions>
    </Dialog>
  )
}
