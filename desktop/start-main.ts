import { readFile } from 'node:fs/promises'
import { homedir } from 'node:os'
import { join } from 'node:path'
import { readBundledCatalog } from '#account/library/bundled-catalog.ts'
import { createLocalApps } from '#account/local-apps/local-apps.ts'
import type { Log } from '#account/log.ts'
import { hostOfUrl } from '#account/session/api-base-url.ts'
import { createSignInLinkHandler, signInTokenFromLink } from '#account/session/sign-in-link.ts'
import { systemScheduler } from '#core/base/scheduler.ts'
import type { EventChannel, EventPayloads } from '#core/contract/bridge.ts'
import type { FailureReporter } from '#core/contract/usage/failure-reporter.ts'
import { type AccountToOpen, createAccountWorkspaces } from './account-workspaces.ts'
import { appHandlers } from './app-handlers.ts'
import { type AppFacts, appName, createAppInfo, describeMainClient } from './app-info.ts'
import { appLogTail } from './app-log-tail.ts'
import { createApplicationMenu } from './application-menu.ts'
import { createChannelDispatch } from './channel-dispatch.ts'
import { dialogFiles, folderFiles } from './file-services.ts'
import { importFolders } from './import-folders.ts'
import type { LogFile } from './log-file.ts'
import { createMainWindow } from './main-window.ts'
import { createPowerSave } from './power-save.ts'
import { openRideGraphViewFile } from './ride-graph-view.ts'
import { openServerAccess } from './server-access.ts'
import type { Browser } from './shell/browser.ts'
import { openWithSystem, showInFolder } from './shell/open-with-system.ts'
import type { PageWindow } from './shell/page-window.ts'
import { watchPower } from './shell/power-events.ts'
import { askSavePath } from './shell/save-dialog.ts'
import { openSecureStorage } from './shell/secure-storage.ts'
import { createSiteViews } from './site-views.ts'
import { spawnBle } from './start-device-service.ts'
import { createSupportReports } from './support-reports.ts'
import { createWindowModes } from './window-modes.ts'
import { openWorkspace } from './workspace.ts'

export interface MainOptions extends AppFacts {
  readonly userData: string
  /** Where the build put its programs, the page and the library. */
  readonly resources: string
  /** Still starting, as a rule. */
  readonly browser: Promise<Browser>
  readonly logFile: LogFile
  readonly log: Log
  readonly failures: FailureReporter
  onRideScreen(on: boolean): void
  /** The rider closed the window, or chose to quit. */
  onQuit(): void
}

export interface RunningMain {
  /** What another start was given: a sign-in link, or nothing but the wish to see the window. */
  openWith(args: readonly string[]): void
  /** Closes the window, and ends what the open account still does. */
  quit(): Promise<void>
}

const touchIntervalMs = 3_600_000
const reportedLogBytes = 250_000

/** Wires the main process together, opens the account and then the window. */
export async function startMain(options: MainOptions): Promise<RunningMain> {
  const { userData, resources, isPackaged, platform, env, log, logFile } = options
  const secureStorage = openSecureStorage(appName)
  let mainWindow: PageWindow | undefined
  let rideActive = false
  let onShown = () => {}
  const firstScreen = new Promise<void>((resolve) => {
    onShown = resolve
  })
  firstScreen.then(loadBuiltIns).catch((error: unknown) => log('could not load what Node brings', error))

  const send = <C extends EventChannel>(channel: C, payload: EventPayloads[C]) =>
    mainWindow?.send(channel, payload)
  const logFailure = (error: unknown) => console.error('[main] something in the background failed', error)
  const showWindow = () => {
    mainWindow?.bringForward().catch(logFailure)
  }
  const reloadPage = () => {
    mainWindow?.reload().catch(logFailure)
  }

  const server = await openServerAccess({ userData, isPackaged, env, cipher: secureStorage, log })
  const { installId, deviceAccounts } = server
  const infoOf = ({ version }: Browser) =>
    createAppInfo(options, {
      server: hostOfUrl(server.baseUrl),
      hasServer: server.hasServer,
      installId,
      shell: version,
    })

  const openAccount = (account: AccountToOpen) =>
    openWorkspace({
      ...account,
      folder: server.folder,
      api: accountClient.api,
      cipher: secureStorage,
      spawnBle: (databasePath) =>
        spawnBle({ script: join(resources, 'ble.js'), databasePath, isPackaged, log: logFile }),
      firstScreen,
      emit: {
        sync: (status) => send('sync:changedEvent', status),
        applied: (entities) => send('sync:appliedEvent', entities),
        workoutLibrary: (status) => send('workouts:libraryEvent', status),
        planLibrary: (status) => send('plans:libraryEvent', status),
        scheduleActive: (schedule) => send('schedule:activeEvent', schedule),
        import: (status) => send('import:changedEvent', status),
        folder: (status) => send('folder:changedEvent', status),
        device: (message) => send('device:event', message),
      },
      imports: {
        folder: importFolders({
          testFolder: env.ORMELO_E2E_FILES_DIR || undefined,
          pickFile: async (extensions) => mainWindow?.pickFile(extensions),
        }),
        sites: (signIns) => ({
          views: createSiteViews({
            browser: options.browser,
            window: () => mainWindow,
            openExternal: openWithSystem,
            signIns,
            log,
          }),
        }),
      },
      version: options.version,
      sessionLapsed: accountClient.lapsed,
      crashes: {
        reporter: options.failures,
        client: options.browser.then((browser) => describeMainClient(infoOf(browser), browser.userAgent)),
      },
      log,
    })
  const workspaces = createAccountWorkspaces({
    open: openAccount,
    deviceAccounts,
    catalog: () =>
      readBundledCatalog({
        packaged: isPackaged,
        resourcesPath: resources,
        seedsDir: join(resources, 'seeds'),
      }),
    userData,
    isRiding: () => rideActive,
    reloadPage,
    log,
  })

  const accountClient = server.createClient({
    onDeviceOpened: workspaces.openDeviceAccount,
    onSignedIn: workspaces.openAccount,
    onSignedOut: workspaces.signedOut,
    onLapsed: (reason) => log(`account: session lapsed (${reason}); the account stays open, sync waits`),
    onRenewed: () => {
      log('account: signed in again; syncing')
      workspaces.current()?.wake()
    },
  })
  const { auth } = accountClient
  let signedInBefore = false
  auth.session.subscribe((session) => {
    send('auth:changedEvent', session)
    const isSignedIn = session.state === 'signedIn'
    if (isSignedIn && !signedInBefore) reloadPage()
    signedInBefore = isSignedIn
  })

  const windowMode = createWindowModes({
    window: () => mainWindow,
    onChange: (mode) => {
      send('window:modeEvent', mode)
      menu.rebuild()
    },
    onAvailableChange: () => menu.rebuild(),
  })
  const graphView = openRideGraphViewFile(join(userData, 'ride-graph-view.json'), console.error)
  const menu = createApplicationMenu({
    platform,
    dev: !isPackaged,
    window: () => mainWindow,
    windowMode,
    graphView,
    onOpenSettings() {
      showWindow()
      send('window:openSettingsEvent', undefined)
    },
    onGraphView: (view) => send('window:graphViewEvent', view),
    onError: logFailure,
  })

  const setRideActive = (active: boolean) => {
    rideActive = active
    if (!active) workspaces.rideEnded()
  }
  const setRideScreen = (on: boolean, heartRateFixed: boolean) => {
    options.onRideScreen(on)
    menu.setRideScreen(on, heartRateFixed)
  }

  const [browser] = await Promise.all([options.browser, accountClient.init()])
  const { handlers, releaseAllKeepAwake } = appHandlers({
    info: infoOf(browser),
    files: env.ORMELO_E2E_FILES_DIR
      ? folderFiles(env.ORMELO_E2E_FILES_DIR, showInFolder)
      : dialogFiles(
          {
            openFile: async (extensions) => mainWindow?.pickFile(extensions),
            saveFile: askSavePath,
          },
          showInFolder,
        ),
    powerSave: createPowerSave((on) => mainWindow?.keepAwake(on)),
    windowMode,
    graphView: graphView.get,
    setRideScreen,
    ...(platform === 'darwin'
      ? { localApps: createLocalApps({ home: homedir(), applications: '/Applications' }) }
      : {}),
    openExternal: openWithSystem,
    auth,
    support: createSupportReports({
      signedIn: () => (auth.session.get().state === 'signedIn' ? accountClient.api : undefined),
      anonymous: accountClient.anonymous,
      installId,
      appLog: () => appLogTail(logFile, reportedLogBytes),
    }),
  })
  const dispatch = createChannelDispatch({
    appHandlers: handlers,
    workspace: workspaces.current,
    session: auth.session.get,
    anonymous: accountClient.anonymous,
    installId,
    userData,
    setRideActive,
    sendToPage: (message) => send('device:event', message),
  })

  mainWindow = await createMainWindow(browser, {
    folder: join(resources, 'page'),
    pageScript: await readFile(join(resources, 'page-script.js'), 'utf8'),
    ...dispatch,
    log: logFile,
    openExternal: openWithSystem,
    onPageGone() {
      releaseAllKeepAwake()
      windowMode.reset().catch(logFailure)
      setRideScreen(false, false)
      workspaces.current()?.sendDevice({ type: 'rendererGone' })
      setRideActive(false)
    },
    onShown,
    onMenuChoice: menu.choose,
    onFullScreen: menu.rebuild,
    onStripClosed: () => windowMode.set('full').catch(logFailure),
    onDisplaysChanged: () => windowMode.redock().catch(logFailure),
    onClosed: options.onQuit,
    onError: logFailure,
  })
  const stopPowerWatch = watchPower({
    onSuspend() {
      send('lifecycle:event', 'suspend')
      workspaces.current()?.devicesPower('sleep')
    },
    onResume() {
      send('lifecycle:event', 'resume')
      workspaces.current()?.devicesPower('wake')
      accountClient
        .touch()
        .catch(logFailure)
        .then(() => workspaces.current()?.wake())
    },
  })
  systemScheduler.every(touchIntervalMs, () => accountClient.touch().catch(logFailure))
  menu.rebuild()
  const signInLinks = createSignInLinkHandler({ show: showWindow, log })
  signInLinks.ready(auth.confirmSignInLink)

  return {
    openWith(args) {
      const link = args.find(signInTokenFromLink)
      if (link) signInLinks.arrived(link)
      else showWindow()
    },
    async quit() {
      stopPowerWatch()
      // the page keeps what was ridden last, and needs the account for it
      await mainWindow?.close()
      await workspaces.quit()
    },
  }
}

/** Node loads these at their first use, which would hold up a ride. */
async function loadBuiltIns(): Promise<void> {
  Intl.DateTimeFormat()
  await fetch('data:,')
}
