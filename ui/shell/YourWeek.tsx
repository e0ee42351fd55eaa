import { useWay } from '../parts/way/way.ts'
import { ScheduleSheet } from '../screens/calendar/index.ts'
import { YouScreen } from '../screens/you/index.ts'

/** The rider's usual week, over what else is known of them. */
export function YourWeek() {
  const { replace } = useWay()
  return (
    <>
      <YouScreen />
      <ScheduleSheet onClose={() => replace({ screen: 'you' })} />
    </>
  )
}
