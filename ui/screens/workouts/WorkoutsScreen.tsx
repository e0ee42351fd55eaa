import { useCallback, useState } from 'react'
import type { Day } from '#core/base/days.ts'
import type { EntityId } from '#core/base/ids.ts'
import type { WorkoutSummary } from '#core/contract/records/library-views.ts'
import type { Workout } from '#core/contract/records/workout-records.ts'
import { appSettings } from '#core/contract/settings/app-settings.ts'
import { useMountEffect } from '../../kit/hooks/use-mount-effect.ts'
import { useObservableValue } from '../../kit/hooks/use-observable-value.ts'
import { MoreItems } from '../../kit/list/MoreItems.tsx'
import { Screen } from '../../kit/Screen.tsx'
import { usePlatform } from '../../parts/services/use-platform.tsx'
import { useRideBaseline } from './before-riding/use-ride-baseline.ts'
import { WorkoutDetailSheet } from './detail/WorkoutDetailSheet.tsx'
import { CatalogDownloadNotice } from './library/CatalogDownloadNotice.tsx'
import { useWorkoutList } from './library/use-workout-list.ts'
import { WorkoutCard } from './library/WorkoutCard.tsx'
import { WorkoutFilters } from './library/WorkoutFilters.tsx'
import { WorkoutGrid } from './library/WorkoutGrid.tsx'
import { WorkoutListState } from './library/WorkoutListState.tsx'

export interface WorkoutsScreenProps {
  readonly initialWorkoutId?: EntityId
  /** A workout was opened, or none is open any more. */
  readonly onOpenChange?: (workoutId?: EntityId) => void
  /** Where rides are possible. */
  readonly onRide?: (workout: Workout) => void
  readonly onOpenDevices?: () => void
  readonly onOpenMaxHeartRate?: () => void
  readonly onCustomize?: (workout: WorkoutSummary) => void
  readonly onSeeWeek?: (day: Day) => void
}

const pageSize = 48

export function WorkoutsScreen({
  initialWorkoutId,
  onOpenChange,
  onRide,
  onOpenDevices,
  onOpenMaxHeartRate,
  onCustomize,
  onSeeWeek,
}: WorkoutsScreenProps) {
  const { workouts } = usePlatform()
  const library = useObservableValue(workouts.library)
  const rider = useRideBaseline()
  const list = useWorkoutList({ pageSize, moreFailure: "Couldn't load more workouts" })
  const { listed, reload } = list
  const [open, setOpen] = useState<WorkoutSummary>()

  useMountEffect(() => {
    let shown = true
    reload()
    if (initialWorkoutId) {
      workouts.get(initialWorkoutId).then(
        (workout) => {
          if (!shown) return
          if (workout) setOpen(workout)
          else onOpenChange?.()
        },
        (error) => console.error('[ormelo:ui] could not open the workout', error),
      )
    }
    let before = workouts.library.get().state
    const unsubscribe = workouts.library.subscribe(() => {
      const { state } = workouts.library.get()
      if (before === 'importing' && state === 'ready') reload()
      before = state
    })
    return () => {
      shown = false
      unsubscribe()
    }
  })

  const openWorkout = useCallback(
    (workout: WorkoutSummary) => {
      setOpen(workout)
      onOpenChange?.(workout.id)
    },
    [onOpenChange],
  )
  const close = () => {
    setOpen(undefined)
    onOpenChange?.()
  }

  return (
    <Screen titleId="workouts-title" title="Workouts">
      <CatalogDownloadNotice status={library} noun="workouts" seen={appSettings.workoutsImportSeen} />
      <WorkoutFilters filters={list.filter} onChange={list.changeFilter} />
      <WorkoutListState list={list} library={library} />
      {listed && listed.total > 0 && (
        <WorkoutGrid
          items={listed.items}
          total={listed.total}
          draw={(workout) => (
            <WorkoutCard workout={workout} search={listed.filter.search} rider={rider} onOpen={openWorkout} />
          )}
        />
      )}
      <MoreItems list={list} label="Show more" />
      {open && (
        <WorkoutDetailSheet
          key={open.id}
          workout={open}
          ftpWatts={rider.ftpWatts}
          onPairStrap={onOpenDevices}
          onSetMaxHeartRate={onOpenMaxHeartRate}
          onCustomize={onCustomize}
          onSeeWeek={onSeeWeek}
          onClose={close}
          onRenamed={(renamed) => {
            setOpen(renamed)
            reload()
          }}
          {...(onRide
            ? {
                onRide: (workout: Workout) => {
                  close()
                  onRide(workout)
                },
              }
            : {})}
        />
      )}
    </Screen>
  )
}
