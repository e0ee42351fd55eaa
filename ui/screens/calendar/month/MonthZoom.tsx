import { monthGridRange } from '#core/base/day-words.ts'
import type { Ride } from '#core/contract/records/ride-records.ts'
import { canStillMakeUp } from '#core/schedule/can-still-make-up.ts'
import { useObservableValue } from '../../../kit/hooks/use-observable-value.ts'
import { LoadingLine } from '../../../kit/LoadingLine.tsx'
import { Notice } from '../../../kit/Notice.tsx'
import { useActionRecorder } from '../../../kit/usage/use-recorders.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import type { CalendarHost } from '../actions/calendar-host.ts'
import type { CalendarView } from '../view/use-calendar-view.ts'
import { MonthCalendar } from './MonthCalendar.tsx'

export function MonthZoom(props: {
  readonly view: CalendarView
  readonly host: CalendarHost
  readonly onOpenRide: (ride: Ride) => void
}) {
  const { view, host, onOpenRide } = props
  const { week } = usePlatform()
  const riderWeek = useObservableValue(week.week)
  const record = useActionRecorder()
  const { load, failed, shown } = view
  const { desk, rides } = host
  const { today, open } = desk
  if (failed) {
    return (
      <Notice
        tone="error"
        title="This month didn’t load. Your rides are safe."
        onRetry={() => void view.reload()}
      />
    )
  }
  if (!load) return <LoadingLine>Loading the month…</LoadingLine>
  const days = load.weeks.flatMap((each) => each.days)
  const { to } = monthGridRange(shown.month)
  return (
    <MonthCalendar
      month={shown.month}
      weeks={load.weeks.filter(({ start }) => start <= to)}
      today={today}
      riderWeek={riderWeek}
      steps={load.steps}
      onOpenEntry={(item) => {
        if (item.kind === 'ride') return onOpenRide(item.ride)
        const { planned, status, replaceWith } = item
        void host.openPlannedWorkout(planned, {
          ...(replaceWith ? { replaceWith } : {}),
          settled: status === 'rodeOther' || (status === 'missed' && !canStillMakeUp(planned, today, days)),
        })
      }}
      onOpenBreak={(planBreak) => open({ kind: 'break', planBreak })}
      onMoveBreak={(planBreak, start, end) => {
        record('move-days-off', { id: planBreak.id, start, end }, 'calendar', { control: 'drag' })
        void rides.moveBreak(planBreak, start, end)
      }}
      onMoveWorkout={rides.drop}
      onAddRide={(date) => open({ kind: 'addRide', date })}
    />
  )
}
