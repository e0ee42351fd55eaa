import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { readBundledCatalog } from '#account/library/bundled-catalog.ts'
import type { Log } from '#account/log.ts'
import { hostOfUrl } from '#account/session/api-base-url.ts'
import type { SignInLinkHandler } from '#account/session/sign-in-link.ts'
import { systemScheduler } from '#core/base/scheduler.ts'
import type { EventChannel, EventPayloads } from '#core/contract/bridge.ts'
import { describeClient } from '#core/contract/client-description.ts'
import type { FailureReporter } from '#core/contract/failure-reporter.ts'
import { createAccountWorkspaces } from './account-workspaces.ts'
import { appHandlers } from './app-handlers.ts'
import { createAppInfo } from './app-info.ts'
import { appLogTail } from './app-log-tail.ts'
import { createChannelDispatch } from './channel-dispatch.ts'
import type { FileService } from './file-services.ts'
import type { LogFile } from './log-file.ts'
import { createMainWindow } from './main-window.ts'
import { openRideGraphViewFile } from './ride-graph-view.ts'
import { openServerAccess } from './server-access.ts'
import type { Browser } from './shell/browser.ts'
import type { PageWindow } from './shell/page-window.ts'
import type { SecureStorage } from './shell/secure-storage.ts'
import { spawnBle } from './start-device-service.ts'
import { createSupportReports } from './support-reports.ts'
import { createWindowModes } from './window-modes.ts'
import { openWorkspace } from './workspace.ts'

export interface MainOptions {
  readonly userData: string
  /** Where the build put its programs and the page. */
  readonly resources: string
  readonly seeds: string
  readonly version: string
  readonly build: string
  readonly isPackaged: boolean
  readonly env: NodeJS.ProcessEnv
  readonly browser: Browser
  readonly secureStorage: SecureStorage
  readonly files: FileService
  openExternal(address: string): Promise<void>
  readonly logFile: LogFile
  readonly log: Log
  readonly failures: FailureReporter
  readonly signInLinks: SignInLinkHandler
  /** The ride screen was opened or closed. */
  onRideScreen(on: boolean): void
  onWindowClosed(): void
}

export interface RunningMain {
  showWindow(): void
  /** Ends what the open account still does. */
  quit(): Promise<void>
}

const touchIntervalMs = 3_600_000
const reportedLogBytes = 250_000

/** Wires the whole main process together and opens the window. */
export async function startMain(options: MainOptions): Promise<RunningMain> {
  const { userData, resources, isPackaged, env, browser, log, logFile, failures } = options
  let mainWindow: PageWindow | undefined
  let rideActive = false

  const send = <C extends EventChannel>(channel: C, payload: EventPayloads[C]) =>
    mainWindow?.send(channel, payload)
  const logError = (error: unknown) => log('something in the background failed', error)

  const server = await openServerAccess({ userData, isPackaged, env, cipher: options.secureStorage, log })
  const { installId } = server
  const info = createAppInfo({
    version: options.version,
    build: options.build,
    isPackaged,
    server: hostOfUrl(server.baseUrl),
    installId,
    shellVersion: browser.version,
    env,
    platform: process.platform,
    arch: process.arch,
  })
  const client = Promise.resolve(
    describeClient(info, {
      userAgent: browser.userAgent,
      locale: Intl.DateTimeFormat().resolvedOptions().locale,
      timeZone: Intl.DateTimeFormat().resolvedOptions().timeZone,
    }),
  )

  const workspaces = createAccountWorkspaces({
    open: (account) =>
      openWorkspace({
        ...account,
        folder: server.folder,
        api: accountClient.api,
        cipher: options.secureStorage,
        spawnBle: (databasePath) =>
          spawnBle({ script: join(resources, 'ble.js'), databasePath, isPackaged, log: logFile }),
        emit: {
          sync: (status) => send('sync:changedEvent', status),
          applied: (entities) => send('sync:appliedEvent', entities),
          workoutLibrary: (status) => send('workouts:libraryEvent', status),
          planLibrary: (status) => send('plans:libraryEvent', status),
          scheduleActive: (schedule) => send('schedule:activeEvent', schedule),
          device: (message) => send('device:event', message),
        },
        sessionLapsed: accountClient.lapsed,
        crashes: { reporter: failures, client },
        log,
      }),
    deviceAccounts: server.deviceAccounts,
    catalog: () =>
      readBundledCatalog({ packaged: isPackaged, resourcesPath: resources, seedsDir: options.seeds }),
    isRiding: () => rideActive,
    reloadPage: () => mainWindow?.reload().catch(logError),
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
    if (isSignedIn && !signedInBefore) mainWindow?.reload().catch(logError)
    signedInBefore = isSignedIn
  })

  const windowMode = createWindowModes({
    strip: {
      open: async () => false,
      close: async () => {},
      dock: async () => {},
      showCue: async () => {},
      hideCue: async () => {},
    },
    leaveFullScreen: async () => {},
    bringForward: async () => mainWindow?.bringForward(),
    onChange: (mode) => send('window:modeEvent', mode),
    onAvailableChange: () => {},
  })
  const graphView = openRideGraphViewFile(join(userData, 'ride-graph-view.json'), (message, error) =>
    console.error(message, error),
  )

  const setRideActive = (active: boolean) => {
    rideActive = active
    if (!active) workspaces.rideEnded()
  }
  let blockers = 0
  const { handlers, releaseAllKeepAwake } = appHandlers({
    info,
    files: options.files,
    powerSave: {
      start: () => ++blockers,
      stop: () => {},
    },
    windowMode,
    graphView: graphView.get,
    setRideScreen: (on) => options.onRideScreen(on),
    openExternal: options.openExternal,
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
    setRideActive,
    sendToPage: (message) => send('device:event', message),
  })

  const onPageGone = () => {
    releaseAllKeepAwake()
    windowMode.reset().catch(logError)
    options.onRideScreen(false)
    workspaces.current()?.sendDevice({ type: 'rendererGone' })
    setRideActive(false)
  }

  systemScheduler.every(touchIntervalMs, () => accountClient.touch().catch(logError))
  await accountClient.init()
  mainWindow = await createMainWindow(browser, {
    folder: join(resources, 'page'),
    pageScript: await readFile(join(resources, 'page-script.js'), 'utf8'),
    answer: dispatch.answer,
    receive: dispatch.receive,
    log: logFile,
    openExternal: options.openExternal,
    onPageGone,
    onFullScreen: () => {},
    onClosed: options.onWindowClosed,
    onError: logError,
  })
  options.signInLinks.ready((token) => auth.confirmSignInLink(token))

  return {
    showWindow: () => mainWindow?.bringForward().catch(logError),
    async quit() {
      send('lifecycle:event', 'beforeQuit')
      await workspaces.quit()
    },
  }
}
