import { YouScreen } from '../screens/you/index.ts'
import type { Place } from './place.ts'

export function YouPlace({ place: { to } }: { readonly place: Pick<Place, 'to'> }) {
  const goals = { set: to({ screen: 'goal' }), change: to({ screen: 'goal', change: true }) }
  return (
    <YouScreen
      onOpenYourWeek={to({ screen: 'yourWeek' })}
      onOpenNights={to({ screen: 'health' })}
      onOpenChanges={to({ screen: 'changes' })}
      onOpenGoal={goals.set && ((mode) => goals[mode]?.())}
    />
  )
}
