import { join } from 'node:path'
import type { AppFacts } from '../app-info.ts'
import { createApplicationMenu } from './application-menu.ts'
import { openRideGraphViewFile } from './ride-graph-view.ts'
import type { WindowAccess } from './window-access.ts'
import { createWindowModes } from './window-modes.ts'

interface WindowControlsOptions extends Pick<AppFacts, 'isPackaged' | 'platform'> {
  readonly userData: string
  readonly window: WindowAccess
  onError(error: unknown): void
}

/** What the rider does with the window by its menu: its size, its looks, and what the ride's graph shows. */
export function createWindowControls({
  isPackaged,
  platform,
  userData,
  window,
  onError,
}: WindowControlsOptions) {
  const windowMode = createWindowModes({
    window: window.current,
    onChange: (mode) => {
      window.send('window:modeEvent', mode)
      menu.rebuild()
    },
    onAvailableChange: () => menu.rebuild(),
  })
  const graphView = openRideGraphViewFile(join(userData, 'ride-graph-view.json'), console.error)
  const menu = createApplicationMenu({
    platform,
    dev: !isPackaged,
    window: window.current,
    windowMode,
    graphView,
    onOpenSettings() {
      window.show()
      window.send('window:openSettingsEvent', undefined)
    },
    onGraphView: (view) => window.send('window:graphViewEvent', view),
    onError,
  })
  return { windowMode, graphView, menu }
}
