import type { RideGraphView, WindowMode } from '#core/contract/bridge.ts'
import type { Menu, MenuItem } from '../shell/page/menu-popup.ts'

export interface MenuState {
  readonly platform: NodeJS.Platform
  /** Developers may load the page again and look into it. */
  readonly dev: boolean
  readonly mode: WindowMode
  readonly minimalAvailable: boolean
  readonly fullScreen: boolean
  readonly rideScreen: boolean
  readonly heartRateFixed: boolean
  readonly graphView: RideGraphView
}

export interface MenuActions {
  onToggleMinimal(): void
  onToggleFullScreen(): void
  onOpenSettings(): void
  onGraphView(patch: Partial<RideGraphView>): void
  onReload(): void
  onDevTools(): void
  onQuit(): void
}

type ActionItem = MenuItem & { readonly choose: () => void }

/** The application's menu for the present state, with what each of its items does. */
export function menuTemplate(
  state: MenuState,
  actions: MenuActions,
): { readonly menu: Menu; choose(id: string): void } {
  const isMac = state.platform === 'darwin'
  const sections: readonly (readonly ActionItem[])[] = [
    [
      {
        id: 'settings',
        label: isMac ? 'Settings…' : 'Settings',
        shortcut: 'CmdOrCtrl+,',
        choose: actions.onOpenSettings,
      },
    ],
    state.dev
      ? [
          { id: 'reload', label: 'Reload', shortcut: 'CmdOrCtrl+R', choose: actions.onReload },
          {
            id: 'developer-tools',
            label: 'Developer Tools',
            shortcut: 'CmdOrCtrl+Shift+I',
            choose: actions.onDevTools,
          },
        ]
      : [],
    state.rideScreen ? graphSwitches(state, actions) : [],
    [
      {
        id: 'full-screen',
        label: state.fullScreen ? 'Exit Full Screen' : 'Enter Full Screen',
        shortcut: isMac ? 'Ctrl+Cmd+F' : 'F11',
        enabled: state.mode === 'full',
        choose: actions.onToggleFullScreen,
      },
      {
        id: 'minimal-mode',
        label: state.mode === 'minimal' ? 'Full View' : 'Minimal Mode',
        shortcut: 'CmdOrCtrl+Shift+M',
        enabled: state.minimalAvailable,
        choose: actions.onToggleMinimal,
      },
    ],
    [{ id: 'quit', label: 'Quit', shortcut: 'CmdOrCtrl+Q', choose: actions.onQuit }],
  ]
  return {
    menu: sections
      .filter((section) => section.length > 0)
      .map((section) => section.map(({ choose: _, ...item }) => item)),
    choose: (id) => {
      const item = sections.flat().find((one) => one.id === id)
      if (item && item.enabled !== false) item.choose()
    },
  }
}

const graphSwitchLabels = [
  ['heart-rate-overlay', 'heartRateOverlay', 'Heart Rate Overlay'],
  ['cadence-overlay', 'cadenceOverlay', 'Cadence Overlay'],
  ['zoomed-graph', 'zoomed', 'Zoomed Graph'],
] as const

function graphSwitches({ heartRateFixed, graphView }: MenuState, { onGraphView }: MenuActions): ActionItem[] {
  return graphSwitchLabels
    .filter(([, field]) => !(heartRateFixed && field === 'heartRateOverlay'))
    .map(([id, field, label]) => ({
      id,
      label,
      checked: graphView[field],
      choose: () => onGraphView({ [field]: !graphView[field] }),
    }))
}
