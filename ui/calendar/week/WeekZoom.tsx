import type { ReactNode } from 'react'
import { addDays, mondayOf } from '#core/base/days.ts'
import type { PlanSchedule } from '#core/contract/calendar-records.ts'
import type { Ride } from '#core/contract/ride-records.ts'
import type { CalendarWeek } from '#core/contract/schedule-views.ts'
import { changeHistory } from '#core/schedule/changes/change-history.ts'
import { scheduleEndDate } from '#core/schedule/schedule-layout.ts'
import { summariseWeekLoad } from '#core/schedule/week-load.ts'
import { schedulePlanTitle } from '#core/words/plan-names.ts'
import { Button } from '../../kit/Button.tsx'
import { useObservableValue } from '../../kit/hooks/use-observable-value.ts'
import { usePlatform } from '../../kit/hooks/use-platform.tsx'
import { Notice } from '../../kit/Notice.tsx'
import type { CalendarHost } from '../actions/calendar-host.ts'
import { asksAboutToday, openQuestionOf } from '../actions/missed-row-question.ts'
import { ChangedForYou } from '../changes/ChangedForYou.tsx'
import { type PlanInWeek, WeekSoFar } from '../header/WeekSoFar.tsx'
import { emptyCalendarWeek, planWeekOf, planWeekTitle } from '../header/week-head.ts'
import { PlanWeeksSection } from '../plan/PlanWeeksSection.tsx'
import type { GoalMarker } from '../plan/plan-weeks.ts'
import { planWhereLine } from '../plan/plan-where.ts'
import { WeekProposalNote } from '../sheets/proposals/WeekProposalNote.tsx'
import type { CalendarView } from '../view/use-calendar-view.ts'
import { buildCalendarWeek } from './build-calendar-week.ts'
import type { DayActions, DayCardState } from './day-actions.ts'
import { SevenDays } from './SevenDays.tsx'
import styles from './WeekZoom.module.css'
import { changesOfWeek } from './week-changes.ts'

export interface WeekZoomProps {
  readonly view: CalendarView
  readonly host: CalendarHost
  readonly active: PlanSchedule | undefined
  readonly goal: GoalMarker | undefined
  readonly planMenu: ReactNode
  readonly onOpenRide: (ride: Ride) => void
  readonly onSwipe: (to: 'previous' | 'next') => void
}

/** The seven days of one week, with the plan around them. */
export function WeekZoom(props: WeekZoomProps) {
  const { view, host, active, goal, planMenu } = props
  const { bends } = usePlatform()
  const made = useObservableValue(bends.made)
  const { desk, changes, exits, goToWeek } = host
  const { today } = desk
  const { shown, load, failed } = view
  const monday = shown.week
  const read = load?.weeks.find(({ start }) => start === monday)
  const week = read ?? emptyCalendarWeek(monday, active)
  const planWeek = planWeekOf(week)
  const totals = summariseWeekLoad(week, today)
  const isRidden = week.days.some(({ rides }) => rides.length > 0)
  const quiet = read !== undefined && !totals.hasPlan && !isRidden && !load?.hasRides
  const weekChanges = load?.changes ? changesOfWeek(monday, made, load.changes) : []
  const rows = new Map(
    load?.weeks.flatMap(({ days }) => days.flatMap(({ planned }) => planned)).map((row) => [row.id, row]),
  )
  const groups = changeHistory(weekChanges, { today, rowOf: (id) => rows.get(id) })
  const strip = active && !failed ? active : undefined
  const hasRail = read !== undefined && !quiet && (totals.hasPlan || !isRidden)
  return (
    <>
      {strip && (
        <PlanWeeksSection
          planName={schedulePlanTitle(strip)}
          where={planWhereLine(strip, planWeek, today)}
          scheduleId={strip.id}
          weeks={load?.planWeeks}
          firstMonday={mondayOf(strip.startDate)}
          weekCount={strip.weekCount}
          shown={view.requested.week}
          today={today}
          goal={goal}
          menu={planMenu}
          onOpenWeek={goToWeek}
        />
      )}
      <WeekFailures view={view} />
      <div className={hasRail ? styles.withRail : undefined}>
        <div className={styles.days}>
          <Days {...props} week={week} quiet={quiet} />
          {groups.length > 0 && !failed && (
            <ChangedForYou
              key={monday}
              groups={groups}
              pending={changes.pending}
              failed={changes.failed}
              onUndo={(item) => void changes.undo(item)}
              onUndoAll={(group) => void changes.undoAll(group)}
              onWhy={(item) => desk.open({ kind: 'changeWhy', item })}
              onOpenKinds={exits.onOpenPlanChanges}
            />
          )}
        </div>
        {hasRail && (
          <WeekSoFar
            totals={totals}
            today={today}
            past={addDays(monday, 6) < today}
            plan={planWeek && planWeek.scheduleId !== strip?.id ? planInWeek(week, active, exits) : undefined}
          />
        )}
      </div>
    </>
  )
}

function planInWeek(
  week: CalendarWeek,
  active: PlanSchedule | undefined,
  { onOpenPlan }: CalendarHost['exits'],
): PlanInWeek | undefined {
  const planWeek = planWeekOf(week)
  if (!planWeek) return undefined
  const own = active?.id === planWeek.scheduleId ? active : undefined
  return {
    name: planWeekTitle(planWeek),
    week: planWeek.weekNumber,
    of: planWeek.weekCount,
    recovery: planWeek.isRecovery,
    until: own && scheduleEndDate(own),
    onOpen: own && onOpenPlan && (() => onOpenPlan(own.planId)),
  }
}

function WeekFailures({ view }: { readonly view: CalendarView }) {
  const { week } = usePlatform()
  const loadError = useObservableValue(week.loadError)
  return (
    <>
      {view.failed && (
        <Notice
          tone="error"
          title="This week didn't load. Your rides are safe."
          action={<Button onClick={() => void view.reload()}>Try again</Button>}
        />
      )}
      {loadError !== undefined && (
        <Notice
          tone="error"
          title="Your schedule didn't load."
          action={<Button onClick={() => void week.reload()}>Try again</Button>}
        />
      )}
    </>
  )
}

function Days(props: WeekZoomProps & { readonly week: CalendarWeek; readonly quiet: boolean }) {
  const { view, host, week, quiet } = props
  const services = usePlatform()
  const riderWeek = useObservableValue(services.week.week)
  const readings = useObservableValue(services.week.readings)
  const usualLoaded = useObservableValue(services.week.loaded)
  const usualFailed = useObservableValue(services.week.loadError) !== undefined
  const answers = useObservableValue(services.week.missed)
  const proposal = useObservableValue(services.missed.proposal)
  const { paused } = useObservableValue(services.missed.status)
  const made = useObservableValue(services.bends.made)
  const { load, failed } = view
  const { desk, rides } = host
  const { today } = desk
  const isThisWeek = week.start === mondayOf(today)
  const weekProposal = useWeekProposal(host, isThisWeek)
  const days = buildCalendarWeek({
    week,
    today,
    riderWeek,
    readings,
    usualLoaded,
    usualFailed,
    missed: answers,
    following: load?.weeks
      .flatMap((each) => each.days)
      .filter(({ date }) => date > addDays(week.start, 6) && date <= today),
    handled: new Set(
      openQuestionOf(proposal)?.changes.flatMap(({ row, movedRow }) =>
        [row, movedRow].flatMap((named) => named?.id ?? []),
      ),
    ),
    stopped: paused !== undefined,
    changes: load?.changes && changesOfWeek(week.start, made, load.changes),
  })
  return (
    <SevenDays
      {...dayActions(props)}
      days={days}
      steps={load?.steps ?? new Map()}
      today={today}
      loading={!load && !failed}
      unread={failed}
      quiet={quiet}
      busyDate={desk.busyDate}
      replacingKey={rides.replacingKey}
      replaceFailed={rides.replaceFailed}
      asks={isThisWeek && asksAboutToday(proposal, today) ? today : undefined}
      proposal={weekProposal}
      onMoveWorkout={rides.drop}
      onSwipe={props.onSwipe}
    />
  )
}

function dayActions({ host, onOpenRide }: WeekZoomProps): DayActions {
  const { desk, rides, usualWeek, openPlannedWorkout } = host
  return {
    onOpenEntry(entry) {
      if (entry.kind === 'ridden') return onOpenRide(entry.ride)
      const { kind, row, replaceWith, movable, open } = entry
      void openPlannedWorkout(row, {
        ...(replaceWith ? { replaceWith } : {}),
        settled: kind === 'rodeOther' || (kind === 'missed' && !movable),
        easy: kind === 'missed' && movable === true && !open,
      })
    },
    onShorter(entry) {
      if (entry.kind !== 'ridden') void openPlannedWorkout(entry.row, { view: 'similar' })
    },
    onRestore: (row) => void rides.restore(row),
    onReplaceRide: (row, ride) => void rides.replace(row, ride),
    onMissed: (row, choice) =>
      choice === 'pick' ? desk.open({ kind: 'moving', row, coming: true }) : void rides.skip(row),
    onWhy: (kind, row) => desk.open({ kind: 'why', request: { kind, row } }),
    onAnswerWhy: (row, reason) => void rides.answerWhy(row, reason),
    onOpenBreak: (planBreak) => desk.open({ kind: 'break', planBreak }),
    onOpenLane: ({ weekday }) => desk.open({ kind: 'usual', day: weekday }),
    onOldLane: (day, answer) => void usualWeek.answerOldDay(day, answer),
    onAddRide: (date) => desk.open({ kind: 'addRide', date }),
  }
}

/** A proposal about the usual week stands under its day, in the week that the rider is in. */
function useWeekProposal(host: CalendarHost, isThisWeek: boolean): DayCardState['proposal'] {
  const { week } = usePlatform()
  const proposals = useObservableValue(week.proposals)
  const { desk, usualWeek } = host
  const proposal = isThisWeek ? proposals.find(({ kind }) => kind !== 'week.fill') : undefined
  if (!proposal) return undefined
  return {
    date: addDays(mondayOf(desk.today), proposal.weekday),
    card: (
      <WeekProposalNote
        proposal={proposal}
        marker={proposal.oldYear === undefined ? undefined : `from ${proposal.oldYear}`}
        pending={desk.operations.isPending('respond')}
        onAnswer={(answer, choice) => void usualWeek.respond(proposal, answer, choice)}
        onEdit={() => desk.open({ kind: 'usual', proposed: proposal })}
        onWhy={(request) => desk.open({ kind: 'why', request })}
      />
    ),
  }
}
