import { measuresPower } from '#core/devices/roles.ts'
import { givenDays, ridingWeekdays } from '#core/schedule/usual-week.ts'
import { useObservableValue } from '../../../kit/hooks/use-observable-value.ts'
import { usePairedDevices } from '../../../parts/services/use-devices.ts'
import { usePlatform } from '../../../parts/services/use-platform.tsx'
import type { SetupDone } from './step-order.ts'

/** Which of the first questions have an answer, whoever asked them. */
export function useSetupDone(): SetupDone {
  const { onboarding, goals, week, athlete } = usePlatform()
  const answers = useObservableValue(onboarding.state)
  const { main, reached } = useObservableValue(goals.year)
  const goal = main ?? reached
  const slots = useObservableValue(week.week)
  const settings = useObservableValue(athlete.settings)
  const paired = usePairedDevices()
  const check = answers.ergMinutes !== undefined || answers.noControl === true
  return {
    trainer: check || paired.some(measuresPower),
    check,
    goal: answers.picksOwnRides === true || (goal !== undefined && goal.kind !== 'plan'),
    days: ridingWeekdays(givenDays(slots)).length > 0,
    doors: answers.door !== undefined || settings?.ftpSetAt !== undefined,
  }
}
