import { lazy, Suspense, useEffect, useState } from 'react'
import { useObservableValue } from '../../../kit/hooks/use-observable-value.ts'
import { useAreLoaded } from '../../../parts/services/use-are-loaded.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import { useStartRide } from '../../../parts/services/use-start-ride.ts'
import type { FirstWeekCardProps } from './FirstWeekCard.tsx'

const FirstWeekCard = lazy(async () => ({
  default: (await import('./FirstWeekCard.tsx')).FirstWeekCard,
}))

/** Asks about the first week of a rider who has ridden, and has a goal and riding days but no plan yet. */
export function FirstWeekPlace(props: Omit<FirstWeekCardProps, 'onStep'>) {
  const { firstRunLook } = usePlatform()
  const look = useObservableValue(firstRunLook.look)
  const mayAsk = useMayAsk()
  // the first of several plans that begins must not take the question away with what fails after it
  const [step, setStep] = useState<'open' | 'starting' | 'started'>('open')
  useEffect(() => {
    if (mayAsk) void firstRunLook.decide()
  }, [mayAsk, firstRunLook])
  const isDue = step === 'starting' || (step === 'open' && mayAsk && look === 'stage')
  if (!isDue) return null
  return (
    <Suspense>
      <FirstWeekCard {...props} onStep={setStep} />
    </Suspense>
  )
}

function useMayAsk(): boolean {
  const { goals, onboarding, week, schedule } = usePlatform()
  const canRide = useStartRide() !== undefined
  const isKnown = useAreLoaded(goals, onboarding, week)
  const { main } = useObservableValue(goals.year)
  const { picksOwnRides = false } = useObservableValue(onboarding.state)
  const slots = useObservableValue(week.week)
  const rides = useObservableValue(week.history)
  const plan = useObservableValue(schedule.active)
  return (
    canRide &&
    isKnown &&
    rides.length > 0 &&
    main !== undefined &&
    main.kind !== 'plan' &&
    !picksOwnRides &&
    slots.some(({ source }) => source !== 'learned') &&
    plan === undefined
  )
}
