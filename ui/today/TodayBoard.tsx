import { useRef, useState } from 'react'
import type { ScheduledWorkout } from '#core/contract/calendar-records.ts'
import type { WorkoutSummary } from '#core/contract/library-views.ts'
import type { Workout } from '#core/contract/workout-records.ts'
import { plannedActivityLabel } from '#core/words/activities.ts'
import { logFitAction } from '#platform/rider/log-fit-action.ts'
import { Button } from '../kit/Button.tsx'
import { useKeyShortcut } from '../kit/hooks/use-key-shortcut.ts'
import { usePlatform } from '../kit/hooks/use-platform.tsx'
import { Notice } from '../kit/Notice.tsx'
import { useZoneLight } from '../kit/page-light.tsx'
import { openFailure, SimilarRideNote } from '../rides/index.ts'
import { DayCard } from './day/DayCard.tsx'
import { GlanceTiles } from './GlanceTiles.tsx'
import type { HomeData } from './load-home.ts'
import { moveFailure } from './MoveWorkoutDialog.tsx'
import { OperationNotice } from './OperationNotice.tsx'
import { SuggestedRides } from './suggested/SuggestedRides.tsx'
import styles from './TodayBoard.module.css'
import type { TodayPageProps } from './TodayPage.tsx'
import { type TodaySheet, TodaySheets } from './TodaySheets.tsx'
import { useDay } from './use-day.ts'
import { useDayActions } from './use-day-actions.ts'
import { TodayWeek } from './week/TodayWeek.tsx'

/** The day's card, the week beside it, and what else there is for today. */
export function TodayBoard(props: TodayPageProps & { readonly data: HomeData }) {
  const { data, home, place, onRide, onOpenCalendar, onOpenWorkouts, onOpenPlans } = props
  const { today, shortlist } = data
  const { reload } = home
  const { week, workouts } = usePlatform()
  const day = useDay(data, onRide !== undefined)
  const { state, planned, workout } = day
  const actions = useDayActions(today, reload)
  const { operations, replaced } = actions
  const [sheet, setSheet] = useState<TodaySheet>()
  const column = useRef<HTMLDivElement>(null)

  const ridePlanned = (chosen: Workout, row: ScheduledWorkout) => {
    logFitAction(week, row.id, day.fit, 'ridden_anyway')
    onRide?.(chosen, row.id)
  }
  const rideSuggested = async ({ id }: WorkoutSummary) => {
    const spec = { key: 'rideSuggested', operation: 'getWorkout', failure: "Couldn't open this workout" }
    const result = await operations.run(spec, async () => {
      const found = await workouts.get(id)
      if (!found) throw new Error('It is no longer in your library.')
      return found
    })
    if (result.ok) onRide?.(result.value)
  }
  const toRide = onRide && planned && workout ? () => ridePlanned(workout, planned) : undefined
  useKeyShortcut(
    (press) => isLetter(press, 'w') && onOpenCalendar !== undefined,
    () => onOpenCalendar?.(),
  )
  useKeyShortcut(
    (press) => isLetter(press, 'r') && toRide !== undefined,
    () => toRide?.(),
  )
  useZoneLight(planned && plannedActivityLabel(planned).zone)

  const suggestions = shortlist && (
    <SuggestedRides
      suggestions={shortlist.suggestions}
      asCard={shortlist.placement === 'card'}
      onOpen={(chosen) => setSheet({ kind: 'suggested', workout: chosen })}
      onRide={onRide && ((chosen) => void rideSuggested(chosen))}
      onBrowse={onOpenWorkouts}
      onRetry={reload}
    />
  )
  const dayCard = (
    <DayCard
      {...day}
      today={today}
      days={data.weeks.flatMap(({ days }) => days)}
      onRide={onRide && ridePlanned}
      onSimilar={(row, chosen) => setSheet({ kind: 'planned', row, workout: chosen, view: 'similar' })}
      onDetails={(row, chosen) => setSheet({ kind: 'planned', row, workout: chosen, view: 'detail' })}
      onMove={(row) => setSheet({ kind: 'move', row })}
      onMoveToToday={actions.moveToToday}
      moving={operations.isPending('moveToToday')}
      onReplace={actions.replace}
      replacing={operations.isPending('replace')}
      replaceError={operations.errorOf('replace')}
      onSkip={actions.skip}
      onOpenRide={place.open}
      onOpenWorkouts={onOpenWorkouts}
      onOpenPlans={onOpenPlans && (() => onOpenPlans())}
    />
  )
  return (
    <>
      {toRide && (
        <Button
          className={styles.skip}
          onClick={() => column.current?.querySelector<HTMLElement>('[aria-keyshortcuts="R"]')?.focus()}
        >
          Skip to today’s ride
        </Button>
      )}
      {place.error && (
        <Notice tone="error" title={openFailure} onDismiss={place.dismissError}>
          {place.error}
        </Notice>
      )}
      <OperationNotice operations={operations} slot="moveToToday" failure={moveFailure} />
      <div className={styles.board}>
        <div ref={column} className={styles.column}>
          {replaced && (
            <Notice
              tone="success"
              action={
                replaced.onUndo && (
                  <Button loading={operations.isPending('undoReplace')} onClick={replaced.onUndo}>
                    Undo
                  </Button>
                )
              }
            >
              {replaced.words} {operations.errorOf('undoReplace')}
            </Notice>
          )}
          {shortlist?.placement === 'card' ? suggestions : dayCard}
          {state.kind === 'done' && state.ride.response?.rpe !== undefined && (
            <SimilarRideNote key={state.ride.id} ride={state.ride} />
          )}
        </div>
        <div className={styles.rail}>
          <TodayWeek
            home={data}
            onOpenCalendar={onOpenCalendar}
            onOpenRide={place.open}
            onChangeWeek={planned || state.kind === 'next' ? props.onChangeWeek : undefined}
            onRetry={reload}
          />
          <GlanceTiles
            {...data}
            lastRide={data.lastRide}
            canRide={onRide !== undefined}
            onOpenYou={props.onOpenYou}
            onOpenDevices={props.onOpenDevices}
            onOpenRide={place.open}
          />
        </div>
        <div className={styles.below}>{shortlist?.placement === 'under' && suggestions}</div>
      </div>
      {sheet && (
        <TodaySheets
          {...props}
          sheet={sheet}
          home={data}
          onClose={() => setSheet(undefined)}
          onMoved={actions.moved}
          onRidePlanned={ridePlanned}
          reload={reload}
        />
      )}
    </>
  )
}

function isLetter({ key }: KeyboardEvent, letter: string): boolean {
  return key.toLowerCase() === letter
}
