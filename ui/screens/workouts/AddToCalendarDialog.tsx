import { mondayOf } from '#core/base/days.ts'
import type { ScheduledWorkout } from '#core/contract/records/calendar-records.ts'
import type { WorkoutSummary } from '#core/contract/records/library-views.ts'
import { isPause } from '#core/schedule/missed/pause.ts'
import { formatShortDuration } from '#core/words/durations.ts'
import { zoneName } from '#core/words/zones.ts'
import { useToday } from '../../kit/hooks/use-clock.tsx'
import { useObservableValue } from '../../kit/hooks/use-observable-value.ts'
import { PickDayDialog } from '../../parts/days/PickDayDialog.tsx'
import { usePlatform } from '../../parts/services/use-platform.tsx'

interface AddToCalendarDialogProps {
  readonly workout: Pick<WorkoutSummary, 'id' | 'name' | 'durationSeconds' | 'dominantZone'>
  readonly onClose: () => void
  readonly onAdded: (row: ScheduledWorkout) => void
}

/** Puts a workout of the library on a day. */
export function AddToCalendarDialog({ workout, onClose, onAdded }: AddToCalendarDialogProps) {
  const { id: workoutId, name, durationSeconds, dominantZone } = workout
  const { schedule, week } = usePlatform()
  const today = useToday()
  return (
    <PickDayDialog
      title={
        <>
          Add <em>{name}</em> to your calendar
        </>
      }
      trackAs="add-to-calendar"
      description={`${formatShortDuration(durationSeconds)} · ${zoneName(dominantZone)}`}
      verb="Add"
      track="add-to-calendar"
      operation="addWorkout"
      failure="Couldn’t add this ride"
      ride={{ durationSeconds }}
      today={today}
      slots={useObservableValue(week.week)}
      start={mondayOf(today)}
      paged
      takesDaysOff={({ planBreak }) => !planBreak || !isPause(planBreak)}
      save={(date) => schedule.addWorkout({ date, workoutId })}
      onSaved={onAdded}
      onClose={onClose}
    />
  )
}
