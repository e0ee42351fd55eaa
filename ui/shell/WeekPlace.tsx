import { appSettings } from '#core/contract/settings/app-settings.ts'
import { useSetting } from '../parts/settings/use-setting.ts'
import type { Route } from '../parts/way/routes.ts'
import { WeekScreen, type WeekView } from '../screens/calendar/index.ts'
import type { Place } from './place.ts'

export function WeekPlace({ place }: { readonly place: Place<'week'> }) {
  const { route, visit, navigation, startRide, wide, to } = place
  const { value: zoom, loaded, remember } = useSetting(appSettings.weekZoom)
  const isNamed = Boolean(route.week || route.month || route.sheet || route.zoom)
  // the rider's own zoom is read in a moment: the calendar opens in it, and in no other first
  if (!isNamed && !loaded) return null
  const canCustomize = wide && to({ screen: 'customize', workoutId: 'new' }) !== undefined
  const canOpenPlan = to({ screen: 'plans' }) !== undefined
  const canChangeGoal = to({ screen: 'goal' }) !== undefined
  return (
    <WeekScreen
      initialWeek={route.week}
      initialMonth={route.month}
      initialZoom={isNamed ? (route.zoom ?? (route.month ? 'month' : 'week')) : zoom}
      openUsualWeek={route.sheet === 'usual'}
      openChangeWeek={route.sheet === 'change'}
      goalSaved={visit.once?.goalSaved}
      planStarted={visit.once?.planStarted}
      onViewChange={(view) => navigation.note(routeOfView(view))}
      onZoomChosen={remember}
      onRide={startRide}
      onCustomize={
        canCustomize ? (workout) => navigation.go({ screen: 'customize', workoutId: workout.id }) : undefined
      }
      onBrowsePlans={to({ screen: 'plans' })}
      onOpenPlan={canOpenPlan ? (planId) => navigation.go({ screen: 'plans', planId }) : undefined}
      onBrowseWorkouts={to({ screen: 'workouts' })}
      onChangeGoal={
        canChangeGoal
          ? (action) => navigation.go({ screen: 'goal', ...(action === 'change' ? { change: true } : {}) })
          : undefined
      }
      onOpenIntegrations={to({ screen: 'integrations', section: 'rides' })}
      onOpenPlanChanges={to({ screen: 'settings', sheet: 'planChanges' })}
    />
  )
}

function routeOfView({ zoom, week, month }: WeekView): Route {
  if (zoom === 'week') return { screen: 'week', week }
  return zoom === 'month' ? { screen: 'week', zoom, month } : { screen: 'week', zoom }
}
