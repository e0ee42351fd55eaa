import type { RideGraphView } from '#core/contract/bridge.ts'
import type { PageWindow } from '../shell/page-window.ts'
import { type MenuActions, type MenuState, menuTemplate } from './menu-template.ts'
import type { RideGraphViewFile } from './ride-graph-view.ts'
import type { WindowModes } from './window-modes.ts'

interface ApplicationMenuOptions extends Pick<MenuState, 'platform' | 'dev'> {
  window(): PageWindow | undefined
  readonly windowMode: Pick<WindowModes, 'get' | 'isAvailable' | 'toggle'>
  readonly graphView: RideGraphViewFile
  onOpenSettings(): void
  onGraphView(view: RideGraphView): void
  onError(error: unknown): void
}

interface ApplicationMenu {
  /** Draws the menu again after anything that it shows has changed. */
  rebuild(): void
  choose(id: string): void
  setRideScreen(on: boolean, heartRateFixed: boolean): void
}

/** Keeps the window's menu in step with the ride, the window and the graph. */
export function createApplicationMenu(options: ApplicationMenuOptions): ApplicationMenu {
  const { platform, dev, windowMode, graphView, onError } = options
  let ride = { rideScreen: false, heartRateFixed: false }

  /** Runs something of the window, where there is one. */
  const inWindow = (act: (window: PageWindow) => Promise<void>) => () => {
    const window = options.window()
    if (window) act(window).catch(onError)
  }
  const actions: MenuActions = {
    onToggleMinimal: () => windowMode.toggle().catch(onError),
    onToggleFullScreen: inWindow((window) => window.setFullScreen(!window.isFullScreen())),
    onOpenSettings: options.onOpenSettings,
    onGraphView(patch) {
      options.onGraphView(graphView.update(patch))
      rebuild()
    },
    onReload: inWindow((window) => window.reload()),
    onDevTools: inWindow((window) => window.openDevTools()),
    // the application ends with its window
    onQuit: inWindow((window) => window.askToClose()),
  }
  const present = () =>
    menuTemplate(
      {
        platform,
        dev,
        mode: windowMode.get(),
        minimalAvailable: windowMode.isAvailable(),
        fullScreen: options.window()?.isFullScreen() ?? false,
        ...ride,
        graphView: graphView.get(),
      },
      actions,
    )
  const rebuild = () => options.window()?.setMenu(present().menu)

  return {
    rebuild,
    choose: (id) => present().choose(id),
    setRideScreen(on, heartRateFixed) {
      ride = { rideScreen: on, heartRateFixed: on && heartRateFixed }
      rebuild()
    },
  }
}
