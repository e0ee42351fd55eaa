import { expect, it, vi } from 'vitest'
import { type MenuActions, type MenuState, menuTemplate } from './menu-template.ts'

const riding: MenuState = {
  platform: 'darwin',
  dev: false,
  mode: 'full',
  minimalAvailable: true,
  fullScreen: true,
  rideScreen: true,
  heartRateFixed: false,
  graphView: { heartRateOverlay: true, cadenceOverlay: false, zoomed: false },
}

it('follows the ride and the window', () => {
  const labelsOf = (change: Partial<MenuState>) =>
    menuTemplate({ ...riding, ...change }, {} as MenuActions).menu.map((section) =>
      section.map(({ label, enabled }) => (enabled === false ? `(${label})` : label)),
    )
  expect(labelsOf({})).toEqual([
    ['Settings…'],
    ['Heart Rate Overlay', 'Cadence Overlay', 'Zoomed Graph'],
    ['Exit Full Screen', 'Minimal Mode'],
    ['Quit'],
  ])
  expect(labelsOf({ mode: 'minimal', fullScreen: false, heartRateFixed: true }).slice(1, 3)).toEqual([
    ['Cadence Overlay', 'Zoomed Graph'],
    ['(Enter Full Screen)', 'Full View'],
  ])
  expect(labelsOf({ rideScreen: false, dev: true, minimalAvailable: false }).slice(1, 3)).toEqual([
    ['Reload', 'Developer Tools'],
    ['Exit Full Screen', '(Minimal Mode)'],
  ])
})

it('does nothing for an item that cannot be chosen', () => {
  const actions = { onGraphView: vi.fn(), onToggleMinimal: vi.fn() }
  const { choose } = menuTemplate({ ...riding, minimalAvailable: false }, actions as unknown as MenuActions)
  choose('heart-rate-overlay')
  choose('minimal-mode')
  choose('unknown')
  expect(actions.onGraphView.mock.calls).toEqual([[{ heartRateOverlay: false }]])
  expect(actions.onToggleMinimal).not.toHaveBeenCalled()
})
