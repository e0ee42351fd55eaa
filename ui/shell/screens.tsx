import type { Route, ScreenName } from '../parts/way/routes.ts'
import { WeekScreen } from '../screens/calendar/index.ts'
import { DebugScreen, DevicesScreen } from '../screens/devices/index.ts'
import { PlansScreen } from '../screens/plans/index.ts'
import { RidesScreen } from '../screens/rides/index.ts'
import { SettingsScreen } from '../screens/settings/index.ts'
import { TodayScreen } from '../screens/today/index.ts'
import { WorkoutsScreen } from '../screens/workouts/index.ts'
import { HowItWorksScreen, WhatChangedScreen, YouScreen } from '../screens/you/index.ts'
import { lazyScreen } from './lazy-screen.tsx'
import { type BuiltScreen, screen } from './place.ts'
import { YourWeek } from './YourWeek.tsx'

// most starts never come here
const ConnectionsRoute = lazyScreen(
  async () => (await import('../screens/connections/index.ts')).ConnectionsRoute,
)
const CustomizeRoute = lazyScreen(
  async () => (await import('../screens/workout-editor/index.ts')).CustomizeRoute,
)
const FirstRunScreen = lazyScreen(async () => (await import('../screens/first-run/index.ts')).FirstRunScreen)
const GoalScreen = lazyScreen(async () => (await import('../screens/goal/index.ts')).GoalScreen)
const NightsPages = lazyScreen(async () => (await import('../screens/nights/index.ts')).NightsPages)

/**
 * The screens that are built, one line each. A screen that is not here has no place in the sidebar, and
 * what would lead to it is not offered.
 */
export const screens: readonly BuiltScreen[] = [
  screen('home', () => <TodayScreen />),
  screen('week', (place) => <WeekScreen {...place} />),
  screen('goal', ({ route }) => <GoalScreen change={route.change} />),
  screen('workouts', ({ route }) => <WorkoutsScreen openWorkoutId={route.workoutId} />),
  screen('customize', ({ route, once }) => (
    <CustomizeRoute workoutId={route.workoutId} newWorkout={once?.newWorkout} />
  )),
  screen('plans', ({ route }) => <PlansScreen openPlanId={route.planId} />),
  screen('history', ({ route }) => <RidesScreen openRideId={route.rideId} />),
  screen('health', ({ route }) => <NightsPages route={route} />),
  screen('you', () => <YouScreen />),
  screen('yourWeek', () => <YourWeek />),
  screen('changes', () => <WhatChangedScreen />),
  screen('integrations', ({ route }) => <ConnectionsRoute scrollTo={route.section} />),
  screen('devices', () => <DevicesScreen />),
  screen('debug', () => <DebugScreen />),
  screen('firstRun', () => <FirstRunScreen />),
  screen('settings', ({ route }) => <SettingsScreen openPlanChanges={route.sheet === 'planChanges'} />),
  screen('howItWorks', () => <HowItWorksScreen />),
]

export function isBuilt(name: ScreenName): boolean {
  return screens.some((screen) => screen.name === name)
}

/** The place that an address leads to: Today when it names none. */
export function placeFor(route: Route | undefined): Route {
  return route && isBuilt(route.screen) ? route : { screen: 'home' }
}
