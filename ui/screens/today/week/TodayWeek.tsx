import type { PlanSchedule } from '#core/contract/records/calendar-records.ts'
import type { Ride } from '#core/contract/records/ride-records.ts'
import type { CalendarWeek } from '#core/contract/records/schedule-views.ts'
import { planWeekWords } from '#core/words/plans.ts'
import { weekDoneWords } from '#core/words/week-done.ts'
import { useObservableValue } from '../../../kit/hooks/use-observable-value.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import { type HomeData, weekOf } from '../load-home.ts'
import { WeekStrip, WeekStripFailed, WeekStripPreview } from './WeekStrip.tsx'
import { buildWeekStripDays, dayMarks, type WeekStripDay } from './week-strip-days.ts'

interface TodayWeekProps {
  readonly home: HomeData
  /** The weekday that a question about the usual week is about. */
  readonly askedWeekday?: number | undefined
  readonly onOpenRide: (ride: Ride) => void
  /** There is a ride that could be elsewhere. */
  readonly canChange: boolean
  readonly onRetry: () => void
  /** The week that the rider's first plan would begin with. */
  readonly preview?: readonly WeekStripDay[] | undefined
}

/** This week, with what the plan would change about it. */
export function TodayWeek(props: TodayWeekProps) {
  const { home, askedWeekday, onOpenRide, canChange, onRetry, preview } = props
  const { schedule, felt, missed, bends } = usePlatform()
  const plan = useObservableValue(schedule.active)
  const feltCard = useObservableValue(felt.card)
  const proposal = useObservableValue(missed.proposal)
  const status = useObservableValue(missed.status)
  const made = useObservableValue(bends.made)
  const { today, steps } = home
  const week = weekOf(home.weeks, today)
  if (preview) return <WeekStripPreview heading="Your first week" days={preview} />
  if (!week) return <WeekStripFailed onRetry={onRetry} />
  const marks = dayMarks(week, { made, felt: feltCard, proposal, status })
  return (
    <WeekStrip
      lead={leadOf(week, plan)}
      counts={weekDoneWords(week, today) ?? 'Nothing ridden yet'}
      days={buildWeekStripDays(week, today, marks, steps)}
      hasPlan={week.planWeeks.some(({ state }) => state === 'running')}
      waiting={askedWeekday === undefined ? undefined : week.days[askedWeekday]?.date}
      onOpenRide={onOpenRide}
      canChange={canChange}
    />
  )
}

/** `Week 3 of 8.` */
function leadOf({ planWeeks }: CalendarWeek, plan: PlanSchedule | undefined): string {
  const ofPlan = planWeeks.find(
    ({ scheduleId, state, weekNumber }) => scheduleId === plan?.id && state === 'running' && weekNumber > 0,
  )
  return ofPlan ? `${planWeekWords(ofPlan)}.` : 'This week.'
}
