import type { UsageData } from '../../kit/usage/recording.ts'
import type { Route, ScreenName } from './routes.ts'

interface RouteWords {
  readonly title: string
  /** The name that usage records give the place. */
  readonly view: string
}

const words: Readonly<Record<ScreenName, RouteWords>> = {
  home: { title: 'Today', view: 'today' },
  week: { title: 'Week', view: 'week' },
  goal: { title: 'Set a goal', view: 'goal' },
  workouts: { title: 'Workouts', view: 'library/workouts' },
  customize: { title: 'Customize', view: 'library/customize' },
  plans: { title: 'Plans', view: 'library/plans' },
  history: { title: 'Rides', view: 'rides' },
  you: { title: 'You', view: 'you' },
  yourWeek: { title: 'You', view: 'you/week' },
  changes: { title: 'What changed', view: 'you/changes' },
  health: { title: 'Nights', view: 'nights' },
  integrations: { title: 'Connections', view: 'connections' },
  devices: { title: 'Devices', view: 'devices' },
  settings: { title: 'Settings', view: 'settings' },
  howItWorks: { title: 'How Ormelo works', view: 'settings/how-ormelo-works' },
  debug: { title: 'Debug', view: 'debug' },
  firstRun: { title: 'Getting started', view: 'first-run' },
}

/** What a place is called, for the rider and for usage records. */
export function describeRoute(route: Route): RouteWords & { readonly data?: UsageData } {
  const { screen, ...fields } = route
  const isNamed = Object.values(fields).some((value) => value !== undefined)
  const data = isNamed ? { data: fields } : {}
  if (route.screen === 'goal' && route.change) return { title: 'Change goal', view: 'goal/change' }
  if (route.screen === 'customize' && route.workoutId === 'new') {
    return { ...words.customize, view: 'library/new-workout' }
  }
  if (route.screen === 'health' && route.tracker) return { ...words.health, view: 'nights/tracker', ...data }
  return { ...words[screen], ...data }
}
