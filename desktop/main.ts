import { mkdirSync } from 'node:fs'
import { release } from 'node:os'
import { join } from 'node:path'
import type { Log } from '#account/log.ts'
import { createSignInLinkHandler, signInTokenFromLink } from '#account/session/sign-in-link.ts'
import { createFailureReporter } from '#core/contract/failure-reporter.ts'
import { appName } from './app-info.ts'
import { installCrashHandler } from './crash-handler.ts'
import { folderFiles } from './file-services.ts'
import { createLogFile } from './log-file.ts'
import { ignoreBrokenPipes, mirrorConsole } from './mirror-console.ts'
import { startBrowser } from './shell/browser.ts'
import { findBrowser } from './shell/find-browser.ts'
import { platformFolders } from './shell/folders.ts'
import { openWithSystem } from './shell/open-external.ts'
import { openSecureStorage } from './shell/secure-storage.ts'
import { lockInstance } from './shell/single-instance.ts'
import { type RunningMain, startMain } from './start-main.ts'

const { env } = process
const isPackaged = process.env.ORMELO_PACKAGED === 'yes'
const resources = import.meta.dirname
const folders = platformFolders()
const userData = env.ORMELO_USER_DATA_DIR || join(folders.appData, isPackaged ? appName : `${appName} (dev)`)
mkdirSync(userData, { recursive: true })
const logFile = createLogFile({ dir: join(userData, 'logs') })
mirrorConsole(logFile)
ignoreBrokenPipes(process.stdout, process.stderr)

const log: Log = (line, ...details) => console.log(`[main] ${line}`, ...details)
let running: RunningMain | undefined
let rideScreen = false
const failures = createFailureReporter('main')
const crashHandler = installCrashHandler(
  process,
  {
    tell: (name, failure) => {
      console.error('[main]', name, failure)
      failures.report(name, failure)
    },
    riding: () => rideScreen,
    flush: failures.flush,
    ask: async () => 'quit',
    restart: () => process.exit(1),
    quit: () => process.exit(1),
  },
  'The main process failed with no message',
)
log(`${appName} starting on ${process.platform} ${release()} (${process.arch})`)
const signInLinks = createSignInLinkHandler({ show: () => running?.showWindow(), log })
const lock = await lockInstance(userData, process.argv.slice(2), (args) => {
  const link = args.find((arg) => signInTokenFromLink(arg))
  if (link) signInLinks.arrived(link)
  else running?.showWindow()
})
if (!lock) process.exit(0)
const program = findBrowser({ platform: process.platform, env })
if (!program) throw new Error('no browser')
const browser = await startBrowser({
  program,
  profile: join(userData, 'browser'),
  title: appName,
  backgroundColor: '#090b1c',
  headless: env.ORMELO_HEADLESS === '1',
  ...(env.ORMELO_DEBUGGING_PORT ? { debuggingPort: Number(env.ORMELO_DEBUGGING_PORT) } : {}),
  onError: console.error,
})
running = await startMain({
  userData,
  resources,
  seeds: join(resources, 'seeds'),
  version: '0.1.0',
  build: process.env.ORMELO_BUILD ?? '',
  isPackaged,
  env,
  browser,
  secureStorage: openSecureStorage(appName),
  files: folderFiles(env.ORMELO_E2E_FILES_DIR ?? '', openWithSystem),
  openExternal: openWithSystem,
  logFile,
  log,
  failures,
  signInLinks,
  onRideScreen: (on) => {
    rideScreen = on
    if (!on) crashHandler.rideEnded()
  },
  onWindowClosed: async () => {
    await running?.quit()
    await lock.release()
    process.exit(0)
  },
})
const quit = async () => {
  await running?.quit()
  await browser.close()
}
process.once('SIGINT', quit)
process.once('SIGTERM', quit)
