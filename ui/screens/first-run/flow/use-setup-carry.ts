import { shortWeekdayNames } from '#core/base/day-words.ts'
import type { Day } from '#core/base/days.ts'
import type { Goal } from '#core/contract/records/goal-records.ts'
import { givenDays, ridingWeekdays } from '#core/schedule/usual-week.ts'
import { describeGoal } from '#core/words/goals.ts'
import { useToday } from '../../../kit/hooks/use-clock.tsx'
import { useObservableValue } from '../../../kit/hooks/use-observable-value.ts'
import { usePairedDevices } from '../../../parts/services/use-devices.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import { trainerDisplayName } from '../trainer/trainer-name.ts'

/** What the rider has settled so far, for the header of a classic page: `Fitness · Mon, Thu`. */
export function useSetupCarry(): string | undefined {
  const { goals, onboarding, week } = usePlatform()
  const { main } = useObservableValue(goals.year)
  const { picksOwnRides = false } = useObservableValue(onboarding.state)
  const slots = useObservableValue(week.week)
  const trainer = usePairedDevices().find(({ kinds }) => kinds.includes('trainer'))
  const goal = goalCarryWords(main, picksOwnRides, useToday())
  if (!goal) return trainer && `Your trainer: ${trainerDisplayName(trainer.name)}`
  const days = ridingWeekdays(givenDays(slots))
  return [goal, days.map((day) => shortWeekdayNames[day]).join(', ')].filter(Boolean).join(' · ')
}

function goalCarryWords(goal: Goal | undefined, picksOwnRides: boolean, today: Day): string | undefined {
  if (picksOwnRides) return 'Just riding'
  if (!goal || goal.kind === 'plan') return undefined
  if (goal.kind === 'capability') return goal.name ?? 'A specific type of ride'
  return describeGoal(goal, today)
}
