import type { Protocol } from 'devtools-protocol'
import type { Browser } from './browser.ts'
import type { BrowserSession } from './debugging-pipe.ts'
import { fullScreenChannel } from './full-screen.ts'
import { keepAwakeChannel } from './keep-awake.ts'
import { connectPage, type PageMessage, type PageRequest } from './page-connection.ts'
import { watchPageConsole } from './page-console.ts'
import { pageOrigin, servePageFiles } from './served-files.ts'

export interface PageWindowOptions {
  /** The built page: a folder with an `index.html`. */
  readonly folder: string
  /** Runs in the page before its own scripts. */
  readonly pageScript: string
  answer(request: PageRequest): Promise<unknown>
  receive(message: PageMessage): void
  /** The page wants to open an address outside of the application. */
  onForeignPage(address: string): void
  /** The page was loaded anew, or its process ended: whatever it held is gone. */
  onPageGone(reason: 'loaded' | 'crashed'): void
  onFullScreen(on: boolean): void
  onConsole(level: 'warning' | 'error', text: string): void
  onClosed(): void
  onError(error: unknown): void
}

/** The application's window, with its page. */
export interface PageWindow {
  send(channel: string, payload?: unknown): void
  reload(): Promise<void>
  bringForward(): Promise<void>
  isFullScreen(): boolean
  setFullScreen(on: boolean): Promise<void>
  keepAwake(on: boolean): void
}

export async function openPageWindow(browser: Browser, options: PageWindowOptions): Promise<PageWindow> {
  const { onError } = options
  const { page, targetId } = await attachPage(browser)
  const { windowId } = await browser.pipe.browser.send('Browser.getWindowForTarget', { targetId })
  const setState = (windowState: Protocol.Browser.WindowState) =>
    browser.pipe.browser.send('Browser.setWindowBounds', { windowId, bounds: { windowState } })
  let isFullScreen = false
  let isLoaded = false

  browser.exited.then(options.onClosed)
  page.on('Inspector.targetCrashed', () => options.onPageGone('crashed'))
  page.on('Page.frameNavigated', ({ frame }) => {
    if (frame.id !== targetId || !frame.url.startsWith(pageOrigin)) return
    if (isLoaded) options.onPageGone('loaded')
    isLoaded = true
  })
  watchPageConsole(page, options.onConsole)
  const connection = connectPage(page, targetId, {
    answer: options.answer,
    receive(message) {
      if (!message.trusted || message.channel !== fullScreenChannel) return options.receive(message)
      isFullScreen = message.message === true
      options.onFullScreen(isFullScreen)
    },
  })

  await Promise.all([
    servePageFiles(page, { folder: options.folder, onForeignPage: options.onForeignPage, onError }),
    page.send('Page.enable'),
    page.send('Inspector.enable'),
    page.send('Log.enable'),
    connection.enable(options.pageScript),
  ])
  await browser.pipe.browser.send('Browser.setWindowBounds', { windowId, bounds: await workAreaOf(page) })
  await page.send('Page.navigate', { url: `${pageOrigin}/` })

  return {
    send: connection.send,
    reload: () => page.send('Page.reload'),
    async bringForward() {
      const { bounds } = await browser.pipe.browser.send('Browser.getWindowBounds', { windowId })
      if (bounds.windowState === 'minimized') await setState('normal')
      await page.send('Page.bringToFront')
    },
    isFullScreen: () => isFullScreen,
    setFullScreen: (on) => setState(on ? 'fullscreen' : 'normal'),
    keepAwake: (on) => connection.send(keepAwakeChannel, on),
  }
}

/** The part of the window's display that no bar of the system covers. */
async function workAreaOf(page: BrowserSession): Promise<Protocol.Browser.Bounds> {
  const { result } = await page.send('Runtime.evaluate', {
    expression:
      '({ left: screen.availLeft, top: screen.availTop, width: screen.availWidth, height: screen.availHeight })',
    returnByValue: true,
  })
  return result.value as Protocol.Browser.Bounds
}

async function attachPage({ pipe }: Browser): Promise<{ page: BrowserSession; targetId: string }> {
  const attached = new Promise<Protocol.Target.AttachedToTargetEvent>((resolve) => {
    const stop = pipe.browser.on('Target.attachedToTarget', (event) => {
      if (event.targetInfo.type !== 'page') return
      stop()
      resolve(event)
    })
  })
  const gone = pipe.closed.then(() => {
    throw new Error('The browser closed before its window opened.')
  })
  await pipe.browser.send('Target.setAutoAttach', {
    autoAttach: true,
    waitForDebuggerOnStart: false,
    flatten: true,
  })
  const { sessionId, targetInfo } = await Promise.race([attached, gone])
  return { page: pipe.page(sessionId), targetId: targetInfo.targetId }
}
