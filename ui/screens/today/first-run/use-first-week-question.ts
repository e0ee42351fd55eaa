import { useEffect, useState } from 'react'
import { givenDays } from '#core/schedule/usual-week.ts'
import { isEventBeforePlan } from '#core/training/goals/goal-route-input.ts'
import { useAnswer } from '../../../kit/hooks/use-answer.ts'
import { useToday } from '../../../kit/hooks/use-clock.tsx'
import { useObservableValue } from '../../../kit/hooks/use-observable-value.ts'
import { useAreLoaded } from '../../../parts/services/use-are-loaded.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import { useStartRide } from '../../../parts/services/use-start-ride.ts'
import { useKnownInTime } from '../questions/use-known-in-time.ts'
import type { FirstWeekCard, FirstWeekSteps } from './FirstWeekCard.tsx'

interface FirstWeekQuestion extends FirstWeekSteps {
  /** It can be said whether it is asked. */
  readonly isKnown: boolean
  /** What asks it, while it is open. Only new riders' pages load it. */
  readonly Card: typeof FirstWeekCard | undefined
}

/** The question about the first week of a rider who has ridden, and has a goal and riding days but never had a plan. */
export function useFirstWeekQuestion(): FirstWeekQuestion {
  const { firstRunLook, schedule } = usePlatform()
  const look = useObservableValue(firstRunLook.look)
  const { isRead, mayAsk } = useMayAsk()
  const found = useAnswer(lookForPlans, {
    failure: 'could not ask about the first week',
    occasions: [mayAsk],
  })
  const [step, onStep] = useState<'open' | 'starting' | 'failed' | 'started'>('open')

  async function lookForPlans() {
    if (!mayAsk) return undefined
    const [{ FirstWeekCard }, plans] = await Promise.all([import('./FirstWeekCard.tsx'), schedule.history()])
    return { FirstWeekCard, hadPlan: plans.length > 0 }
  }

  useEffect(() => {
    if (mayAsk) void firstRunLook.decide()
  }, [mayAsk, firstRunLook])
  // the first of several plans that begins must not take the question away with what fails after it
  const isAnswered = step === 'starting' || step === 'failed'
  const isAsked = step === 'open' && mayAsk && look === 'stage' && found?.hadPlan === false
  const isKnown = isRead && (!mayAsk || (look !== undefined && found !== undefined))
  return {
    isKnown: useKnownInTime(isKnown),
    Card: isAnswered || isAsked ? found?.FirstWeekCard : undefined,
    isStarting: step === 'starting',
    onStep,
  }
}

function useMayAsk(): { readonly isRead: boolean; readonly mayAsk: boolean } {
  const { goals, onboarding, week, schedule } = usePlatform()
  const today = useToday()
  const canRide = useStartRide() !== undefined
  const areAnswersRead = useAreLoaded(goals, onboarding)
  const isWeekRead = useAreLoaded(week)
  const { main, reached } = useObservableValue(goals.year)
  const { picksOwnRides = false } = useObservableValue(onboarding.state)
  const slots = useObservableValue(week.week)
  const rides = useObservableValue(week.history)
  const plan = useObservableValue(schedule.active)
  // a first test may reach the goal at once
  const goal = main ?? reached
  const isForPlan = goal !== undefined && goal.kind !== 'plan' && !isEventBeforePlan(goal, today)
  const needsPlan = canRide && isForPlan && !picksOwnRides && plan === undefined
  // years of rides take their time: only who may be asked waits for them
  const isRead = areAnswersRead && (!needsPlan || isWeekRead)
  return {
    isRead,
    mayAsk: isRead && needsPlan && rides.length > 0 && givenDays(slots).length > 0,
  }
}
