import { Activity } from 'react'
import { addDays, type Day } from '#core/base/days.ts'
import type { PlanSchedule } from '#core/contract/records/calendar-records.ts'
import { scheduleStatusOn } from '#core/schedule/schedule-layout.ts'
import { schedulePlanTitle } from '#core/words/plan-names.ts'
import { useObservableValue } from '../../kit/hooks/use-observable-value.ts'
import { ScreenFrame } from '../../kit/Screen.tsx'
import { useActionRecorder } from '../../kit/usage/use-recorders.ts'
import { usePlatform } from '../../parts/services/use-platform.tsx'
import { KeyedRideReview } from '../rides/index.ts'
import { CalendarNotices } from './actions/CalendarNotices.tsx'
import type { CalendarExits, CalendarHost } from './actions/calendar-host.ts'
import { sheetOfLever } from './actions/sheet-of-lever.ts'
import { useCalendarDesk } from './actions/use-calendar-desk.ts'
import { useCalendarHost } from './actions/use-calendar-host.ts'
import { usePlanStartedNotice } from './actions/use-plan-started-notice.tsx'
import { useRideInPlace } from './actions/use-ride-in-place.ts'
import { WeekSheets } from './actions/WeekSheets.tsx'
import { CalendarHeader } from './CalendarHeader.tsx'
import { goalMarkerOf } from './header/goal-words.ts'
import { weekTitleId } from './header/WeekHeadWords.tsx'
import { MonthZoom } from './month/MonthZoom.tsx'
import { PlanZoom } from './plan/PlanZoom.tsx'
import { PlanOptionsMenu } from './sheets/PlanOptionsMenu.tsx'
import { useCalendarKeys } from './view/use-calendar-keys.ts'
import { type MoveListeners, useCalendarMoves } from './view/use-calendar-moves.ts'
import { useCalendarView } from './view/use-calendar-view.ts'
import { type CalendarZoom, pagerOf } from './view/week-view.ts'
import styles from './WeekScreen.module.css'
import { todayCardId } from './week/DayCard.tsx'
import { WeekZoom } from './week/WeekZoom.tsx'

export interface WeekScreenProps extends CalendarExits, MoveListeners {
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
}

/** The rider's calendar: a week, a month or the whole plan. */
export function WeekScreen(props: WeekScreenProps) {
  const { onRide } = props
  const { schedule, goals } = usePlatform()
  const active = useObservableValue(schedule.active)
  const { main: goal } = useObservableValue(goals.year)
  const opened = props.openUsualWeek ? 'usual' : props.openChangeWeek ? 'change' : undefined
  const desk = useCalendarDesk(opened && { kind: opened }, props.goalSaved)
  const { today, clearNotice } = desk
  const view = useCalendarView(
    { zoom: props.initialZoom, week: props.initialWeek, month: props.initialMonth },
    { ...desk.operations, onChange: clearNotice },
  )
  const { shown } = view
  const moves = useCalendarMoves(view, today, props)
  const host = useCalendarHost(desk, view, moves.goToWeek, props)
  const place = useRideInPlace()
  const record = useActionRecorder()
  usePlanStartedNotice(props.planStarted, desk)

  const pager = pagerOf(shown, today)
  useCalendarKeys(
    {
      w: () => moves.pickZoom('week'),
      m: () => moves.pickZoom('month'),
      p: () => moves.pickZoom('plan'),
      arrowleft: pager && (() => moves.page('previous')),
      arrowright: pager && (() => moves.page('next')),
      t: pager?.current ? () => moves.page('current') : undefined,
    },
    !desk.sheet && !place.opened,
  )

  const zoom = { view, host, active, goal: goalMarkerOf(goal, today) }
  const planMenu = active && <PlanMenu active={active} host={host} />
  return (
    <div ref={place.frame}>
      <Activity mode={place.opened ? 'hidden' : 'visible'}>
        <ScreenFrame titleId={weekTitleId} width="full">
          {shown.zoom === 'week' && today >= shown.week && today <= addDays(shown.week, 6) && <SkipToToday />}
          <CalendarHeader
            view={view}
            moves={moves}
            host={host}
            active={active}
            goal={goal}
            planMenu={planMenu}
          />
          <CalendarNotices desk={desk} place={place} />
          {shown.zoom === 'week' && (
            <WeekZoom
              {...zoom}
              planMenu={planMenu}
              onOpenRide={place.open}
              onSwipe={(step) => {
                record(`calendar-${step}`, { control: 'swipe' })
                moves.page(step)
              }}
            />
          )}
          {shown.zoom === 'month' && <MonthZoom {...zoom} onOpenRide={place.open} />}
          {shown.zoom === 'plan' && <PlanZoom {...zoom} />}
        </ScreenFrame>
        <WeekSheets host={host} />
      </Activity>
      {place.opened && (
        <KeyedRideReview
          {...place.opened}
          backLabel="‹ Week"
          onBack={place.close}
          onDeleted={place.close}
          onRide={onRide && ((workout) => onRide(workout))}
        />
      )}
    </div>
  )
}

function PlanMenu({ active, host }: { readonly active: PlanSchedule; readonly host: CalendarHost }) {
  const { desk, exits } = host
  const { onOpenPlan } = exits
  return (
    <PlanOptionsMenu
      planName={schedulePlanTitle(active)}
      planStarted={scheduleStatusOn(active, desk.today) !== 'upcoming'}
      onLever={(lever) => {
        const sheet = sheetOfLever(lever, active)
        if (sheet) desk.open(sheet)
      }}
      onOpenDetails={onOpenPlan && (() => onOpenPlan(active.planId))}
    />
  )
}

/** A link that moves the focus, not the page: the address belongs to the place. */
function SkipToToday() {
  return (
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
  )
}
