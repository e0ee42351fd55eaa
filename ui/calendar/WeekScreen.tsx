import { Activity, useRef } from 'react'
import { addDays, type Day, mondayOf } from '#core/base/days.ts'
import type { PlanSchedule } from '#core/contract/calendar-records.ts'
import type { Goal } from '#core/contract/goal-records.ts'
import type { Ride } from '#core/contract/ride-records.ts'
import { scheduleStatusOn } from '#core/schedule/schedule-layout.ts'
import { schedulePlanTitle } from '#core/words/plan-names.ts'
import { useObservableValue } from '../kit/hooks/use-observable-value.ts'
import { usePlatform } from '../kit/hooks/use-platform.tsx'
import { Notice } from '../kit/Notice.tsx'
import { useActionRecorder } from '../kit/usage/use-recorders.ts'
import { KeyedRideReview, useOpenedRide } from '../rides/index.ts'
import { CalendarNotices } from './actions/CalendarNotices.tsx'
import type { CalendarExits, CalendarHost } from './actions/calendar-host.ts'
import { sheetOfLever } from './actions/sheet-of-lever.ts'
import { useCalendarDesk } from './actions/use-calendar-desk.ts'
import { useChangeUndo } from './actions/use-change-undo.ts'
import { useMissedActions } from './actions/use-missed-actions.ts'
import { useOpenPlannedWorkout } from './actions/use-open-planned-workout.ts'
import { usePlanStartedNotice } from './actions/use-plan-started-notice.tsx'
import { useRideActions } from './actions/use-ride-actions.tsx'
import { useUsualWeekActions } from './actions/use-usual-week-actions.ts'
import { WeekSheets } from './actions/WeekSheets.tsx'
import { goalMarkerOf } from './header/goal-words.ts'
import { WeekHeader } from './header/WeekHeader.tsx'
import { weekTitleId } from './header/WeekHeadWords.tsx'
import { buildWeekHead, emptyCalendarWeek, planWeekOf } from './header/week-head.ts'
import { MonthZoom } from './month/MonthZoom.tsx'
import { PlanZoom } from './plan/PlanZoom.tsx'
import { PlanOptionsMenu } from './sheets/PlanOptionsMenu.tsx'
import { useCalendarKeys } from './view/use-calendar-keys.ts'
import { type CalendarView, useCalendarView } from './view/use-calendar-view.ts'
import { type CalendarZoom, type PagerStep, pagedView, pagerOf, type WeekView } from './view/week-view.ts'
import styles from './WeekScreen.module.css'
import { todayCardId } from './week/DayCard.tsx'
import { WeekZoom } from './week/WeekZoom.tsx'

export interface WeekScreenProps extends CalendarExits {
  /** Any day of it. */
  readonly initialWeek?: Day | undefined
  readonly initialZoom?: CalendarZoom | undefined
  /** The first day of a month. */
  readonly initialMonth?: Day | undefined
  readonly openUsualWeek?: boolean
  readonly openChangeWeek?: boolean
  /** The words of a goal that was just saved. */
  readonly goalSaved?: string | undefined
  /** A plan that was just started. */
  readonly planStarted?: PlanSchedule | undefined
  readonly onViewChange?: (view: WeekView) => void
  readonly onZoomChosen?: (zoom: CalendarZoom) => void
}

/** The rider's calendar: a week, a month or the whole plan. */
export function WeekScreen(props: WeekScreenProps) {
  const { onRide, onViewChange, onZoomChosen } = props
  const { schedule, goals } = usePlatform()
  const active = useObservableValue(schedule.active)
  const { main: goal } = useObservableValue(goals.year)
  const opened = props.openUsualWeek ? 'usual' : props.openChangeWeek ? 'change' : undefined
  const desk = useCalendarDesk(opened && { kind: opened }, props.goalSaved)
  const view = useCalendarView(
    { zoom: props.initialZoom, week: props.initialWeek, month: props.initialMonth },
    desk.operations,
  )
  const record = useActionRecorder()
  const place = useOpenedRide({ openRideId: undefined, onRideShown: undefined })
  const opener = useRef<Element>(null)
  usePlanStartedNotice(props.planStarted, desk)

  const { today } = desk
  const { shown, load, failed, latest, reload } = view
  const changeView = (next: WeekView) => {
    desk.clearNotice()
    view.change(next)
    onViewChange?.(next)
  }
  const pickZoom = (zoom: CalendarZoom) => {
    onZoomChosen?.(zoom)
    if (zoom !== latest().zoom) changeView({ ...latest(), zoom })
  }
  const goToWeek = (day: Day) => changeView({ ...latest(), zoom: 'week', week: mondayOf(day) })
  const pager = pagerOf(shown, today)
  const page = (step: PagerStep) => changeView(pagedView(latest(), step, today))
  const host: CalendarHost = {
    desk,
    rides: useRideActions(desk, reload, onRide),
    missed: useMissedActions(desk, reload),
    usualWeek: useUsualWeekActions(desk),
    changes: useChangeUndo(desk, reload),
    exits: props,
    weeks: load?.weeks ?? [],
    shownWeek: shown.week,
    openPlannedWorkout: useOpenPlannedWorkout(desk),
    goToWeek,
    reload,
  }
  useCalendarKeys(
    {
      w: () => pickZoom('week'),
      m: () => pickZoom('month'),
      p: () => pickZoom('plan'),
      arrowleft: pager && (() => page('previous')),
      arrowright: pager && (() => page('next')),
      t: pager?.current ? () => page('current') : undefined,
    },
    !desk.sheet && !place.opened,
  )
  const openRide = ({ ride }: { readonly ride: Ride }) => {
    opener.current = document.activeElement
    place.open(ride)
  }
  const closeRide = () => {
    place.close()
    if (opener.current instanceof HTMLElement) opener.current.focus({ preventScroll: true })
  }
  const goalMarker = goalMarkerOf(goal, today)
  const isWeek = shown.zoom === 'week'
  const hasStrip = isWeek && active !== undefined && !failed
  const planMenu = active && (
    <PlanOptionsMenu
      planName={schedulePlanTitle(active)}
      planStarted={scheduleStatusOn(active, today) !== 'upcoming'}
      onLever={(lever) => {
        const sheet = sheetOfLever(lever, active)
        if (sheet) desk.open(sheet)
      }}
      {...(props.onOpenPlan ? { onOpenDetails: () => props.onOpenPlan?.(active.planId) } : {})}
    />
  )
  return (
    <div ref={place.frame}>
      <Activity mode={place.opened ? 'hidden' : 'visible'}>
        <main className={styles.screen} aria-labelledby={weekTitleId}>
          {isWeek && today >= shown.week && today <= addDays(shown.week, 6) && (
            <a
              className={styles.skip}
              href={`#${todayCardId}`}
              onClick={(event) => {
                event.preventDefault()
                document.getElementById(todayCardId)?.focus()
              }}
            >
              Skip to today
            </a>
          )}
          <WeekHeader
            head={load || failed ? headOf(view, today, active, goal) : undefined}
            today={today}
            zoom={view.requested.zoom}
            onZoom={pickZoom}
            pager={pager}
            onPage={page}
            onChangeWeek={() => desk.open({ kind: 'change' })}
            onChangeGoal={props.onChangeGoal && (() => props.onChangeGoal?.(goal ? 'change' : 'set'))}
            goalAction={goal ? 'change' : 'set'}
            onStartPlan={props.onBrowsePlans}
            onSetGoal={props.onChangeGoal && (() => props.onChangeGoal?.('set'))}
            onPickRide={props.onBrowseWorkouts}
            planOnCard={isWeek && (hasStrip || hasPlanWeek(view))}
            planMenu={hasStrip ? undefined : planMenu}
          />
          {place.error && <Notice tone="error" title={place.error} onDismiss={place.dismissError} />}
          <CalendarNotices desk={desk} />
          {isWeek && (
            <WeekZoom
              view={view}
              host={host}
              active={active}
              goal={goalMarker}
              planMenu={planMenu}
              onOpenRide={openRide}
              onSwipe={(weeks) => {
                const name = weeks > 0 ? 'calendar-next' : 'calendar-previous'
                record(name, { control: 'swipe' })
                page(weeks > 0 ? 'next' : 'previous')
              }}
            />
          )}
          {shown.zoom === 'month' && <MonthZoom view={view} host={host} onOpenRide={openRide} />}
          {shown.zoom === 'plan' && <PlanZoom view={view} host={host} active={active} goal={goalMarker} />}
        </main>
        <WeekSheets host={host} />
      </Activity>
      {place.opened && (
        <KeyedRideReview
          {...place.opened}
          backLabel="‹ Week"
          onBack={closeRide}
          onDeleted={closeRide}
          onRide={onRide && ((workout) => onRide(workout))}
        />
      )}
    </div>
  )
}

/** Of the week that is shown, and of this one beside a month or the plan. */
function headOf(
  { shown, load }: CalendarView,
  today: Day,
  active: PlanSchedule | undefined,
  goal: Goal | undefined,
) {
  const monday = shown.zoom === 'week' ? shown.week : mondayOf(today)
  const read = load?.weeks.find(({ start }) => start === monday)
  const week = read ?? emptyCalendarWeek(monday, active)
  return buildWeekHead({ week, today, active, goal, ridesRead: read !== undefined })
}

function hasPlanWeek({ shown, load }: CalendarView): boolean {
  const week = load?.weeks.find(({ start }) => start === shown.week)
  return Boolean(week && planWeekOf(week) && week.days.some(({ planned }) => planned.length > 0))
}
