import { orLog } from '#core/base/or-log.ts'
import { type Clock, systemClock } from '#core/base/scheduler.ts'
import type { AppInfo, PageBridge, RideGraphView, WindowMode } from '#core/contract/bridge.ts'
import type { FolderStatus, SessionState, SiteImportStatus } from '#core/contract/records/session-state.ts'
import type { SettingsAccess } from '#core/contract/settings/setting.ts'
import { isAccountOpen } from './account-state.ts'
import { bridgeArea } from './bridge-area.ts'
import { createPageServices } from './create-page-services.ts'
import { createDevicesClient } from './devices/devices-client.ts'
import { createFirstRunLook } from './first-run-look.ts'
import { followValue } from './followed-value.ts'
import { createArchiveRuns } from './imports/archive-runs.ts'
import { createSiteRuns } from './imports/site-runs.ts'
import { createLocalAppsImport, type LocalAppsImport } from './local-apps/local-apps-import.ts'
import type { ServicesRecord, SiteImporter, WatchedFolders, WindowService } from './services-record.ts'
import { createProblemReporter } from './support/problem-reporter.ts'
import { createPageActivity } from './usage/page-activity.ts'

interface PlatformOptions {
  readonly clock?: Clock
  /** What is long and not needed for the first screen is read once that is drawn. */
  readonly firstScreen?: Promise<void>
  /** The browser's window that the page is drawn in. */
  readonly page?: Window
}

/** All services of the page, for the session that is open when it starts. */
export function createPlatformServices(
  bridge: PageBridge,
  info: AppInfo,
  session: SessionState,
  { clock = systemClock, firstScreen, page = window }: PlatformOptions = {},
): ServicesRecord {
  const account = createPageServices(bridge, info, session, clock, firstScreen)
  const devices = createDevicesClient({ bridge, clock })
  const files = bridgeArea(bridge, 'files')
  const support = createProblemReporter({
    devices,
    info,
    deliver: (report) => bridge.invoke('support:send', report),
    now: clock.now,
  })
  const isOpen = isAccountOpen(session)
  const importer = createSiteImporter(bridge, isOpen)
  const folders = createWatchedFolders(bridge, isOpen)
  return {
    ...account,
    info,
    firstRunLook: createFirstRunLook({
      storage: account.storage,
      installId: info.installId,
      forced: info.firstRunLook,
    }),
    activity: createPageActivity(account.auth.session.get, { bridge, info, page, clock }),
    devices,
    support,
    links: bridgeArea(bridge, 'links'),
    files: { saveFile: files.save, revealSavedFile: files.reveal },
    keepAwake: bridgeArea(bridge, 'keepAwake'),
    lifecycle: { subscribe: bridge.onLifecycle },
    importer,
    folders,
    archiveRuns: createArchiveRuns({
      askStrava: importer.askStrava,
      chooseArchive: folders.chooseArchive,
      now: clock.now,
    }),
    ...(info.platform === 'macos' ? { localApps: startLocalAppsImport(bridge, account.storage, clock) } : {}),
    window: createWindowService(bridge),
  }
}

function startLocalAppsImport(bridge: PageBridge, storage: SettingsAccess, clock: Clock): LocalAppsImport {
  const localApps = createLocalAppsImport({ host: bridgeArea(bridge, 'localApps'), storage, now: clock.now })
  void localApps.start()
  return localApps
}

function createSiteImporter(bridge: PageBridge, isOpen: boolean): SiteImporter {
  const { status: read, siteBounds, ...calls } = bridgeArea(bridge, 'import')
  const status = followValue<SiteImportStatus>(
    { state: 'idle' },
    { subscribe: bridge.onImport, read, name: 'the import status' },
  )
  if (isOpen) void status.refresh()
  return {
    ...calls,
    status: status.value,
    runs: createSiteRuns(calls, status.value),
    placeSite(bounds) {
      void orLog(siteBounds(bounds), '[page] could not place the site')
    },
  }
}

function createWatchedFolders(bridge: PageBridge, isOpen: boolean): WatchedFolders {
  const { status: read, set, ...calls } = bridgeArea(bridge, 'folder')
  const status = followValue<FolderStatus | undefined>(undefined, {
    subscribe: bridge.onFolder,
    read,
    name: 'the watched folders',
  })
  if (isOpen) void status.refresh()
  return {
    ...calls,
    status: status.value,
    setWatching: (watching) => set({ watching }),
    setWatchingZwift: (zwift) => set({ zwift }),
  }
}

function createWindowService(bridge: PageBridge): WindowService {
  const { getMode, getGraphView, ...calls } = bridgeArea(bridge, 'window')
  const mode = followValue<WindowMode>('full', {
    subscribe: bridge.onWindowMode,
    read: getMode,
    name: 'the window mode',
  })
  const graphView = followValue<RideGraphView>(
    { heartRateOverlay: false, cadenceOverlay: false, zoomed: false },
    { subscribe: bridge.onRideGraphView, read: getGraphView, name: 'the view of the ride graph' },
  )
  void mode.refresh()
  void graphView.refresh()
  return { ...calls, mode: mode.value, graphView: graphView.value, onOpenSettings: bridge.onOpenSettings }
}
