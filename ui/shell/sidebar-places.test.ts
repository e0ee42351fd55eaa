import { expect, it } from 'vitest'
import { isMarked, sidebarPlaces } from './sidebar-places.ts'

it('lists what is built and of use, and marks where the rider is', () => {
  const none = { riding: false, nights: false, debugging: false }
  const names = (facts: typeof none, built: readonly string[]) =>
    sidebarPlaces(facts, (screen) => built.includes(screen)).map(({ name }) => name)
  const built = ['workouts', 'devices', 'health', 'settings', 'debug']
  expect(names(none, built)).toEqual(['Workouts', 'Settings'])
  expect(names({ riding: true, nights: true, debugging: true }, built)).toEqual([
    'Workouts',
    'Nights',
    'Devices',
    'Debug',
    'Settings',
  ])
  const all = sidebarPlaces(none, () => true)
  const marked = (['customize', 'goal', 'yourWeek', 'howItWorks', 'firstRun'] as const).map(
    (screen) => all.find((place) => isMarked(place, screen))?.name,
  )
  expect(marked).toEqual(['Workouts', 'Week', 'You', 'Settings', undefined])
})
