import type { Protocol } from 'devtools-protocol'
import type { Browser } from './browser.ts'
import type { BrowserSession } from './debugging-pipe.ts'

export interface AttachedPage {
  readonly page: BrowserSession
  readonly targetId: string
  readonly windowId: number
  /** The rider closed the window, or the browser ended. */
  readonly closed: Promise<void>
}

/** Takes hold of the window that the browser opens with. */
export async function attachFirstPage({ pipe }: Browser): Promise<AttachedPage> {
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
  const { targetId } = targetInfo
  const { windowId } = await pipe.browser.send('Browser.getWindowForTarget', { targetId })
  // on macOS the browser itself goes on without a window
  const detached = new Promise<void>((resolve) => {
    pipe.browser.on('Target.detachedFromTarget', (event) => {
      if (event.sessionId === sessionId) resolve()
    })
  })
  return { page: pipe.page(sessionId), targetId, windowId, closed: Promise.race([detached, pipe.closed]) }
}
