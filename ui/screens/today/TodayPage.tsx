import { formatLongDate } from '#core/base/day-words.ts'
import { useToday } from '../../kit/hooks/use-clock.tsx'
import { useObservableValue } from '../../kit/hooks/use-observable-value.ts'
import { LinkButton } from '../../kit/LinkButton.tsx'
import { Notice } from '../../kit/Notice.tsx'
import { Screen } from '../../kit/Screen.tsx'
import { usePlatform } from '../../parts/services/use-platform.tsx'
import type { useOpenedRide } from '../rides/index.ts'
import { planDayLine } from './state/plan-lines.ts'
import { TodayBoard } from './TodayBoard.tsx'
import { TodayLoading } from './TodayLoading.tsx'
import type { TodayScreenProps } from './today-props.ts'
import type { Home } from './use-home.ts'

export interface TodayPageProps extends TodayScreenProps {
  readonly home: Home
  readonly place: ReturnType<typeof useOpenedRide>
}

/** The day and its plan, and below it whatever of the rider's training could be read. */
export function TodayPage(props: TodayPageProps) {
  const { home, onOpenPlans } = props
  const { data, error, reload } = home
  const day = useToday()
  const today = data?.today ?? day
  const plan = useObservableValue(usePlatform().schedule.active)
  const planLine = data && planDayLine(plan, today)
  return (
    <Screen
      titleId="today-title"
      title={formatLongDate(today)}
      lead={
        planLine &&
        (onOpenPlans ? (
          <LinkButton data-track="open-plan" onClick={() => onOpenPlans(plan?.planId)}>
            {planLine}
          </LinkButton>
        ) : (
          planLine
        ))
      }
    >
      {error && (
        <Notice tone="error" title="Today's training didn't load" onRetry={reload}>
          Your rides are safe.
        </Notice>
      )}
      {data ? <TodayBoard {...props} data={data} /> : !error && <TodayLoading />}
    </Screen>
  )
}
