import { scheduleStartDate } from '#core/schedule/schedule-layout.ts'
import { PlansScreen } from '../screens/plans/index.ts'
import type { Place } from './place.ts'

export function PlansPlace({ place }: { readonly place: Place<'plans'> }) {
  const { route, navigation, to } = place
  const canSeeWeek = to({ screen: 'week' }) !== undefined
  return (
    <PlansScreen
      openPlanId={route.planId}
      onPlanShown={(planId) => navigation.note({ screen: 'plans', ...(planId ? { planId } : {}) })}
      onPlanStarted={
        canSeeWeek
          ? (schedule) =>
              navigation.go({ screen: 'week', week: scheduleStartDate(schedule) }, { planStarted: schedule })
          : undefined
      }
    />
  )
}
