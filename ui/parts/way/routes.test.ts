import { expect, it } from 'vitest'
import { addressOfRoute, type Route, routeOfAddress } from './routes.ts'

const places: readonly (readonly [string, Route])[] = [
  ['#/', { screen: 'home' }],
  ['#/week', { screen: 'week' }],
  ['#/week/2026-10-05', { screen: 'week', week: '2026-10-05' }],
  ['#/week/month/2026-10-01', { screen: 'week', zoom: 'month', month: '2026-10-01' }],
  ['#/week/plan', { screen: 'week', zoom: 'plan' }],
  ['#/week/usual', { screen: 'week', sheet: 'usual' }],
  ['#/week/change', { screen: 'week', sheet: 'change' }],
  ['#/goal', { screen: 'goal' }],
  ['#/goal/change', { screen: 'goal', change: true }],
  ['#/library/workouts', { screen: 'workouts' }],
  ['#/library/workouts/wo_1', { screen: 'workouts', workoutId: 'wo_1' }],
  ['#/library/workouts/new', { screen: 'customize', workoutId: 'new' }],
  ['#/library/workouts/wo_1/customize', { screen: 'customize', workoutId: 'wo_1' }],
  ['#/library/plans/pln_1', { screen: 'plans', planId: 'pln_1' }],
  ['#/rides/ride_1', { screen: 'history', rideId: 'ride_1' }],
  ['#/?ride=ride_1', { screen: 'home', rideId: 'ride_1' }],
  ['#/week/2026-10-05?ride=ride_1', { screen: 'week', week: '2026-10-05', rideId: 'ride_1' }],
  ['#/you/week', { screen: 'yourWeek' }],
  ['#/nights', { screen: 'health' }],
  ['#/nights/7d', { screen: 'health', range: '7d' }],
  ['#/nights/eight-sleep', { screen: 'health', tracker: 'eight_sleep' }],
  [
    '#/nights/oura/night/2026-10-05',
    { screen: 'health', tracker: 'oura', range: 'night', day: '2026-10-05' },
  ],
  ['#/connections/nights', { screen: 'integrations', section: 'nights' }],
  ['#/settings/changes-without-asking', { screen: 'settings', sheet: 'planChanges' }],
  ['#/settings/how-ormelo-works', { screen: 'howItWorks' }],
  ['#/first-run/afterRide', { screen: 'firstRun', step: 'afterRide' }],
]

it('names every place by one address, and finds it again', () => {
  for (const [address, place] of places) {
    expect(addressOfRoute(place)).toBe(address)
    expect(routeOfAddress(address)).toEqual(place)
  }
})

it('still knows older addresses', () => {
  expect(routeOfAddress('#/rides/bring')).toEqual({ screen: 'integrations', section: 'rides' })
  for (const older of ['#/settings/connections', '#/integrations']) {
    expect(routeOfAddress(older)).toEqual({ screen: 'integrations' })
  }
  expect(routeOfAddress('')).toEqual({ screen: 'home' })
})

it('knows no other addresses', () => {
  const unknown = [
    '#/nowhere',
    '#/week/2026-13-01',
    '#/nights/2026-10-05',
    '#/nights/7d/soon',
    '#/first-run/x',
  ]
  expect(unknown.filter(routeOfAddress)).toEqual([])
})
