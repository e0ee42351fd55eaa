import { isOnCalendar } from '#core/schedule/calendar/active-schedule.ts'
import { longestSetDayMinutes } from '#core/schedule/usual-week.ts'
import { eventReachWords } from '#core/words/event-reach.ts'
import { useToday } from '../../../kit/hooks/use-clock.tsx'
import { useObservableValue } from '../../../kit/hooks/use-observable-value.ts'
import { useActionRecorder } from '../../../kit/usage/use-recorders.ts'
import { EventReachNote } from '../../../parts/goals/EventReachNote.tsx'
import { GoalsFailedNotice } from '../../../parts/goals/GoalsFailedNotice.tsx'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import { useWay } from '../../../parts/way/way.ts'
import { GoalsCard } from './GoalsCard.tsx'

/** The goal card over the rider's own goals, plan and week. */
export function YourGoal({ onChanged }: { readonly onChanged: () => void }) {
  const { goals, schedule, week } = usePlatform()
  const way = useWay()
  const year = useObservableValue(goals.year)
  const plan = useObservableValue(schedule.active)
  const longest = longestSetDayMinutes(useObservableValue(week.week))
  const today = useToday()
  const active = plan && isOnCalendar(plan, today) ? plan : undefined
  const record = useActionRecorder()
  const isLoaded = useObservableValue(goals.loaded)
  const loadError = useObservableValue(goals.loadError)
  // no goal that can be read is not the same as none
  if (!isLoaded && loadError !== undefined) return <GoalsFailedNotice />

  const event = year.main?.kind === 'event' ? year.main : undefined
  const reach = event && eventReachWords(event.eventHours, longest)
  return (
    <GoalsCard
      year={year}
      active={active}
      today={today}
      onChange={way.to({ screen: 'goal', change: true })}
      onSet={way.to({ screen: 'goal' })}
      onEnd={async (goal) => {
        await goals.end(goal.id, 'rider_changed')
        onChanged()
      }}
      reach={
        reach && (
          <EventReachNote
            reach={reach}
            onWhy={() => record('event-reach.why-opened', { hours: event.eventHours ?? null }, 'goal')}
          />
        )
      }
    />
  )
}
