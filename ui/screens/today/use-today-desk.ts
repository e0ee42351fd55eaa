import { useState } from 'react'
import type { ScheduledWorkout } from '#core/contract/records/calendar-records.ts'
import type { WorkoutSummary } from '#core/contract/records/library-views.ts'
import type { Workout } from '#core/contract/records/workout-records.ts'
import { logFitAction } from '#platform/rider/log-fit-action.ts'
import { useOperations } from '../../kit/operations/use-operations.ts'
import {
  type PlannedRideDone,
  type PlannedRides,
  standingDone,
  useLastDone,
  usePlannedRides,
} from '../../parts/planned-rides/use-planned-rides.ts'
import { usePlatform } from '../../parts/services/use-platform.tsx'
import { useStartRide } from '../../parts/services/use-start-ride.ts'
import type { useOpenedRide } from '../rides/index.ts'
import type { HomeData } from './load-home.ts'
import { type Questions, useQuestions } from './questions/use-questions.ts'
import { type Setup, useSetup } from './setup/use-setup.ts'
import { moveFailure, type TodayAction, type TodayOperations } from './today-failures.ts'
import { type TodayFacts, useDay } from './use-day.ts'
import type { Home } from './use-home.ts'

export interface TodayPageProps {
  readonly home: Home
  readonly place: ReturnType<typeof useOpenedRide>
}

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

/** What the parts of Today share. */
export interface TodayDesk extends Omit<TodayPageProps, 'home'> {
  readonly home: HomeData
  readonly reload: Home['reload']
  readonly canRide: boolean
  readonly operations: TodayOperations
  readonly day: TodayFacts
  readonly rides: PlannedRides
  /** What the last action on a planned ride did. */
  readonly done: PlannedRideDone | undefined
  readonly questions: Questions
  readonly setup: Setup | undefined
  /** The day's card says what is left to set up. */
  readonly isSetupOnCard: boolean
  readonly ridePlanned: (workout: Workout, row: ScheduledWorkout) => void
  /** Starts today's planned ride; nothing when there is none that can be ridden. */
  readonly rideToday: (() => void) | undefined
  readonly sheet: TodaySheet | undefined
  readonly open: (sheet: TodaySheet | undefined) => void
}

export function useTodayDesk(props: TodayPageProps, home: HomeData, isHeld: boolean): TodayDesk {
  const { reload } = props.home
  const startRide = useStartRide()
  const { week } = usePlatform()
  const canRide = startRide !== undefined
  const operations = useOperations<TodayAction>()
  const day = useDay(home)
  const [sheet, open] = useState<TodaySheet>()
  const [done, tell] = useLastDone(operations)
  const ridePlanned = (workout: Workout, row: ScheduledWorkout) => {
    logFitAction(week, row.id, day.fit, 'ridden_anyway')
    startRide?.(workout, row.id)
  }
  const { planned, workout } = day
  const rideToday = canRide && planned && workout ? () => ridePlanned(workout, planned) : undefined
  return {
    ...props,
    home,
    reload,
    canRide,
    operations,
    day,
    rides: usePlannedRides({ operations, today: home.today, moveFailure, reload, tell }),
    done: standingDone(done, home.weeks),
    questions: useQuestions({
      operations,
      home,
      isHeld,
      day,
      canRide,
      reload,
      onRide: rideToday,
      onMove: (row) => open({ kind: 'move', row }),
    }),
    setup: useSetup(home.lastRide !== undefined),
    isSetupOnCard: day.state.kind === 'setup' && home.shortlist !== 'card',
    ridePlanned,
    rideToday,
    sheet,
    open,
  }
}
