import type { ScheduledWorkout } from '#core/contract/calendar-records.ts'
import type { WorkoutSummary } from '#core/contract/library-views.ts'
import type { Workout } from '#core/contract/workout-records.ts'
import { fitPlannedToDay } from '#core/schedule/planned-day-fit.ts'
import { planNameFor } from '#core/words/plan-position.ts'
import { useObservableValue } from '../kit/hooks/use-observable-value.ts'
import { usePlatform } from '../kit/hooks/use-platform.tsx'
import { WorkoutDetailSheet } from '../workouts/index.ts'
import type { HomeData } from './load-home.ts'
import { MoveWorkoutDialog, moveMinDate } from './MoveWorkoutDialog.tsx'
import type { TodayScreenProps } from './today-props.ts'

/** What stands over Today. */
export type TodaySheet =
  | {
      readonly kind: 'planned'
      readonly row: ScheduledWorkout
      readonly workout: Workout
      readonly view: 'detail' | 'similar'
    }
  | { readonly kind: 'suggested'; readonly workout: WorkoutSummary }
  | { readonly kind: 'move'; readonly row: ScheduledWorkout }

export interface TodaySheetsProps
  extends Pick<
    TodayScreenProps,
    'onRide' | 'onOpenDevices' | 'onOpenYou' | 'onOpenCalendar' | 'onCustomize'
  > {
  readonly sheet: TodaySheet
  readonly home: HomeData
  readonly onClose: () => void
  readonly onMoved: (row: ScheduledWorkout) => void
  readonly onRidePlanned: (workout: Workout, row: ScheduledWorkout) => void
  readonly reload: () => void
}

export function TodaySheets(props: TodaySheetsProps) {
  const { sheet, home, onClose, onMoved, reload } = props
  const { schedule } = usePlatform()
  if (sheet.kind !== 'move') return <WorkoutSheet {...props} sheet={sheet} />
  return (
    <MoveWorkoutDialog
      row={sheet.row}
      today={home.today}
      minDate={moveMinDate(schedule.active.get(), sheet.row)}
      onClose={onClose}
      onMoved={() => {
        onMoved(sheet.row)
        onClose()
        reload()
      }}
    />
  )
}

type OpenedWorkout = Exclude<TodaySheet, { kind: 'move' }>

function WorkoutSheet(props: TodaySheetsProps & { readonly sheet: OpenedWorkout }) {
  const { sheet, home, onClose, reload, onRide, onRidePlanned, onCustomize, onOpenCalendar } = props
  const { athlete, week } = usePlatform()
  const { ftpWatts } = useObservableValue(athlete.settings)
  const slots = useObservableValue(week.week)
  const shared = {
    workout: sheet.workout,
    ftpWatts,
    onClose,
    onPairStrap: props.onOpenDevices,
    onSetMaxHeartRate: props.onOpenYou,
    onCustomize,
    onSeeWeek: onOpenCalendar,
    onCalendarChanged: reload,
  }
  if (sheet.kind === 'suggested') {
    const ride = onRide && leaving(onClose, onRide)
    return <WorkoutDetailSheet {...shared} onRide={ride} />
  }
  const { row, view } = sheet
  const { date, weekNumber } = row
  return (
    <WorkoutDetailSheet
      {...shared}
      initialView={view}
      planned={{
        row,
        line: {
          date,
          ...(row.planId ? { planName: planNameFor(home.weeks, row, undefined) } : {}),
          ...(weekNumber === undefined ? {} : { weekNumber }),
        },
        fit: fitPlannedToDay(row, slots),
      }}
      onRide={onRide && leaving(onClose, (workout) => onRidePlanned(workout, row))}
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
