import type { Day } from '#core/base/days.ts'
import { orLog } from '#core/base/or-log.ts'
import type { PlanSchedule } from '#core/contract/records/calendar-records.ts'
import type { Goal } from '#core/contract/records/goal-records.ts'
import type { AccountAccess } from '../account-access.ts'
import type { RiderCircumstances } from '../schedule/occasion-offers.ts'

export function riderCircumstances(options: {
  readonly goals: () => Promise<readonly Goal[]>
  readonly rides: Pick<AccountAccess['rides'], 'loadCheckpoint'>
  readonly today: () => Day
}): RiderCircumstances {
  const { goals, rides, today } = options
  return {
    eventDate: async () => nextEventDate(await goals(), today()),
    goals,
    async inProgress() {
      const checkpoint = await orLog(rides.loadCheckpoint(), '[page] could not read the ride under way')
      return checkpoint?.scheduledWorkoutId
    },
  }
}

function nextEventDate(goals: readonly Goal[], today: Day): Day | undefined {
  const days = goals.flatMap(({ kind, endedAt, date }) =>
    kind === 'event' && !endedAt && date ? [date] : [],
  )
  return days.filter((day) => day >= today).sort()[0]
}

/** The day of the event that a plan leads to; without a plan, of one that no plan leads to. */
export function eventOfPlan(
  goals: readonly Goal[],
  schedules: readonly PlanSchedule[],
  plan: PlanSchedule | undefined,
): Day | undefined {
  const leadsTo = ({ date = '', scheduleId }: Goal): boolean => {
    if (scheduleId === plan?.id) return true
    // a goal knows the first of its plans; the others lie between that one and the event
    const first = schedules.find(({ id }) => id === scheduleId)
    return !!first && !!plan && first.startDate <= plan.startDate && plan.startDate <= date
  }
  return goals.find((goal) => goal.kind === 'event' && !goal.endedAt && goal.date && leadsTo(goal))?.date
}
