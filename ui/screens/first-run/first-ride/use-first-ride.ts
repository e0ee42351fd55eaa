import { useEffect, useState } from 'react'
import { weekdayOf } from '#core/base/days.ts'
import { meanOfPresent } from '#core/base/statistics.ts'
import type { OnboardingState, WeekSlot } from '#core/contract/records/athlete-records.ts'
import { appSettings } from '#core/contract/settings/app-settings.ts'
import { dayMinutes, givenDays, ridingDays, weekSlotOf } from '#core/schedule/usual-week.ts'
import { type FirstRide, findFirstRides, findRampTest, nearestRide } from '#platform/rider/first-rides.ts'
import { useToday } from '../../../kit/hooks/use-clock.tsx'
import { useObservableValue } from '../../../kit/hooks/use-observable-value.ts'
import { useOperations } from '../../../kit/operations/use-operations.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'

interface FirstRideChoices {
  /** Nothing until they are looked up. */
  readonly rides: readonly FirstRide[] | undefined
  readonly chosen: FirstRide | undefined
  readonly isRampTest: boolean
  /** The library is still on its way to this computer. */
  readonly isLibraryComing: boolean
  readonly error: string | undefined
  /** Whether the ride begins with the introduction to ERG; nothing where it is not offered. */
  readonly ergIntro: boolean | undefined
  choose(minutes: number): void
  setErgIntro(on: boolean): void
}

export function useFirstRide(): FirstRideChoices {
  const { workouts, storage, onboarding, week } = usePlatform()
  const answers = useObservableValue(onboarding.state)
  const slots = useObservableValue(week.week)
  const library = useObservableValue(workouts.library)
  const today = useToday()
  const { run, errorOf } = useOperations<'firstRide'>()
  const [rides, setRides] = useState<readonly FirstRide[]>()
  const [experienced, setExperienced] = useState<boolean>()
  const [minutes, setMinutes] = useState<number>()
  const [ergIntro, setErgIntro] = useState<boolean>()
  const isRampTest = answers.rampTest === 'today'

  useEffect(() => {
    storage.getSetting(appSettings.experiencedRider).then(setExperienced, () => undefined)
  }, [storage])
  const isMissing = !rides?.length
  // biome-ignore lint/correctness/useExhaustiveDependencies: only what the library brings is a reason to look again
  useEffect(() => {
    // what was found in half a library is only a stand-in
    if (!isMissing && library.state !== 'ready') return
    let isLatest = true
    void run(
      {
        key: 'firstRide',
        operation: 'findFirstRide',
        failure: 'Couldn’t find your first ride',
        stale: () => !isLatest,
      },
      () => (isRampTest ? findRampTest(workouts) : findFirstRides(workouts)),
    ).then((found) => {
      if (isLatest && found.ok) setRides(found.value)
    })
    return () => {
      isLatest = false
    }
  }, [isRampTest, workouts, run, library.state])

  const usual = answers.rideFirst ? 30 : usualMinutes(slots, weekdayOf(today))
  return {
    rides,
    chosen: rides?.find((ride) => ride.minutes === minutes) ?? nearestRide(rides ?? [], usual),
    isRampTest,
    isLibraryComing: library.state === 'importing',
    error: errorOf('firstRide'),
    ergIntro:
      isRampTest || answers.noControl === true
        ? undefined
        : (ergIntro ?? needsErgIntro(answers, experienced)),
    choose: setMinutes,
    setErgIntro,
  }
}

function needsErgIntro({ ergMinutes, door }: OnboardingState, experienced: boolean | undefined): boolean {
  return ergMinutes ?? (experienced === undefined ? door === 'new' : !experienced)
}

/** How long the rider rides on that weekday, or on average. */
function usualMinutes(slots: readonly WeekSlot[], weekday: number): number | undefined {
  const own = givenDays(slots)
  return dayMinutes(weekSlotOf(own, weekday)) ?? meanOfPresent(ridingDays(own), dayMinutes)
}
