import { createCrashLimiter } from '../logs/crash-limiter.ts'
import type { LogFile } from '../logs/log-file.ts'
import type { Browser } from '../shell/browser.ts'
import { openPageWindow, type PageWindow, type PageWindowOptions } from '../shell/page-window.ts'

interface MainWindowOptions extends Omit<PageWindowOptions, 'onConsole' | 'onForeignPage' | 'onPageGone'> {
  readonly log: Pick<LogFile, 'write'>
  openExternal(address: string): Promise<void>
  /** The page was reloaded or its process ended: the next one starts from nothing. */
  onPageGone(): void
}

const consoleMarks = { warning: 'WARN', error: 'ERROR' } as const
/** The page is built for this version of every browser that it may meet, as they share one engine. */
const oldestBrowser = 140

/** Opens the application's window and watches over its page. */
export async function createMainWindow(browser: Browser, options: MainWindowOptions): Promise<PageWindow> {
  const { log, openExternal, onPageGone, onError, ...handlers } = options
  if (Number(/\d+/.exec(browser.version)) < oldestBrowser) {
    throw new Error(
      `Ormelo needs a browser of version ${oldestBrowser} or later; this is ${browser.version}. Update it, then start again.`,
    )
  }
  const crashes = createCrashLimiter()

  const window = await openPageWindow(browser, {
    ...handlers,
    onError,
    onConsole: (level, text) => log.write(`[renderer] ${consoleMarks[level]} ${text}`),
    onForeignPage: (address) => {
      if (address.startsWith('https://')) openExternal(address).catch(onError)
    },
    onPageGone: (reason) => {
      onPageGone()
      if (reason !== 'crashed') return
      console.error('[main] the window process went away')
      if (crashes.allow()) window.reload().catch(onError)
      else console.error('[main] the window keeps crashing; leaving it as it is')
    },
  })
  return window
}
