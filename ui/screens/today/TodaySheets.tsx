import type { Workout } from '#core/contract/records/workout-records.ts'
import { fitPlannedToDay } from '#core/schedule/planned-day-fit.ts'
import { useObservableValue } from '../../kit/hooks/use-observable-value.ts'
import { usePlatform } from '../../parts/services/use-platform.tsx'
import { useStartRide } from '../../parts/services/use-start-ride.ts'
import { planLineOf, WorkoutDetailSheet } from '../workouts/index.ts'
import { MoveWorkoutDialog, moveMinDate } from './MoveWorkoutDialog.tsx'
import type { TodayDesk, TodaySheet } from './use-today-desk.ts'

interface TodaySheetsProps {
  readonly desk: TodayDesk
  readonly sheet: TodaySheet
}

export function TodaySheets({ desk, sheet }: TodaySheetsProps) {
  const { home, rides, open } = desk
  const { schedule } = usePlatform()
  if (sheet.kind !== 'move') return <WorkoutSheet desk={desk} sheet={sheet} />
  return (
    <MoveWorkoutDialog
      row={sheet.row}
      today={home.today}
      minDate={moveMinDate(schedule.active.get(), sheet.row, home.today)}
      onClose={() => open(undefined)}
      onMoved={(day) => {
        open(undefined)
        rides.moved(sheet.row, day)
      }}
    />
  )
}

type OpenedWorkout = Exclude<TodaySheet, { kind: 'move' }>

function WorkoutSheet({ desk, sheet }: { readonly desk: TodayDesk; readonly sheet: OpenedWorkout }) {
  const { home, open, reload } = desk
  const startRide = useStartRide()
  const onClose = () => open(undefined)
  const { athlete, week } = usePlatform()
  const { ftpWatts } = useObservableValue(athlete.settings)
  const slots = useObservableValue(week.week)
  const shared = {
    workout: sheet.workout,
    ftpWatts,
    onClose,
    onCalendarChanged: reload,
  }
  if (sheet.kind === 'suggested') {
    return <WorkoutDetailSheet {...shared} onRide={startRide && leaving(onClose, startRide)} />
  }
  const { row, view } = sheet
  return (
    <WorkoutDetailSheet
      {...shared}
      initialView={view}
      planned={{
        row,
        line: planLineOf(row, home.card?.plan, home.weeks),
        fit: fitPlannedToDay(row, slots),
      }}
      onRide={startRide && leaving(onClose, (workout) => startRide(workout, row.id))}
      onReplaced={() => {
        onClose()
        reload()
      }}
    />
  )
}

function leaving(onClose: () => void, ride: (workout: Workout) => void) {
  return (workout: Workout) => {
    onClose()
    ride(workout)
  }
}
