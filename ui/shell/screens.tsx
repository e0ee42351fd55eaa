import type { Route, ScreenName } from '../parts/way/routes.ts'
import { DevicesScreen } from '../screens/devices/index.ts'
import { SettingsScreen } from '../screens/settings/index.ts'
import { WhatChangedScreen } from '../screens/you/index.ts'
import { CustomizePlace } from './CustomizePlace.tsx'
import { PlansPlace } from './PlansPlace.tsx'
import { type BuiltScreen, screen } from './place.ts'
import { RidesPlace } from './RidesPlace.tsx'
import { TodayPlace } from './TodayPlace.tsx'
import { WeekPlace } from './WeekPlace.tsx'
import { WorkoutsPlace } from './WorkoutsPlace.tsx'
import { YouPlace } from './YouPlace.tsx'
import { YourWeekPlace } from './YourWeekPlace.tsx'

/**
 * The screens that are built, one line each. A screen that is not here has no place in the sidebar, and
 * what would lead to it is not offered.
 */
export const screens: readonly BuiltScreen[] = [
  screen('home', (place) => <TodayPlace place={place} />),
  screen('week', (place) => <WeekPlace place={place} />),
  screen('workouts', (place) => <WorkoutsPlace place={place} />),
  screen('customize', (place) => <CustomizePlace place={place} />),
  screen('plans', (place) => <PlansPlace place={place} />),
  screen('history', (place) => <RidesPlace place={place} />),
  screen('you', (place) => <YouPlace place={place} />),
  screen('yourWeek', (place) => <YourWeekPlace place={place} />),
  screen('changes', ({ navigation }) => (
    <WhatChangedScreen onBack={() => navigation.go({ screen: 'you' })} />
  )),
  screen('devices', () => <DevicesScreen />),
  screen('settings', ({ route, to }) => (
    <SettingsScreen
      openPlanChanges={route.sheet === 'planChanges'}
      onOpenWeek={to({ screen: 'week' })}
      onOpenHowItWorks={to({ screen: 'howItWorks' })}
    />
  )),
]

export function isBuilt(name: ScreenName): boolean {
  return screens.some((screen) => screen.name === name)
}

/** The place that an address leads to: Today when it names none. */
export function placeFor(route: Route | undefined): Route {
  return route && isBuilt(route.screen) ? route : { screen: 'home' }
}
