import { ScheduleSheet } from '../screens/calendar/index.ts'
import type { Place } from './place.ts'
import { YouPlace } from './YouPlace.tsx'

/** The rider's usual week, over what else is known of them. */
export function YourWeekPlace({ place }: { readonly place: Place<'yourWeek'> }) {
  const { navigation, to } = place
  return (
    <>
      <YouPlace place={place} />
      <ScheduleSheet
        onClose={() => navigation.replace({ screen: 'you' })}
        onOpenConnections={to({ screen: 'integrations', section: 'rides' })}
      />
    </>
  )
}
