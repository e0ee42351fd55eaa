import type { Browser } from './browser.ts'
import type { NewPages } from './new-pages.ts'
import type { PageConnection } from './page-connection.ts'

/** The small window above all others into which the page can move. */
export interface RideStripWindow {
  open(): Promise<void>
  close(): Promise<void>
  /** Puts it at the bottom of the screen. */
  dock(): Promise<void>
  showCue(text: string): Promise<void>
  hideCue(): Promise<void>
}

const contentHeight = 124

export interface StripParts {
  readonly browser: Browser
  readonly connection: PageConnection
  readonly newPages: NewPages
  workArea(): Promise<WorkArea>
}

export interface WorkArea {
  readonly left: number
  readonly top: number
  readonly width: number
  readonly height: number
}

export function createRideStripWindow({
  browser,
  connection,
  newPages,
  workArea,
}: StripParts): RideStripWindow {
  const { send } = browser.pipe.browser
  let windowId: number | undefined

  const dock = async () => {
    if (windowId === undefined) return
    const area = await workArea()
    const { bounds } = await send('Browser.getWindowBounds', { windowId })
    // the browser itself keeps it from covering the whole width
    const { width = area.width, height = contentHeight } = bounds
    await send('Browser.setWindowBounds', {
      windowId,
      bounds: {
        left: Math.round(area.left + (area.width - width) / 2),
        top: area.top + area.height - height,
      },
    })
  }

  return {
    async open() {
      const targetId = await newPages.whileOpening(() => connection.callTool('openStrip', contentHeight))
      windowId = (await send('Browser.getWindowForTarget', { targetId })).windowId
      await dock()
    },
    async close() {
      windowId = undefined
      await connection.callTool('closeStrip')
    },
    dock,
    async showCue(text) {
      await connection.callTool('setStripCue', text)
    },
    async hideCue() {
      await connection.callTool('setStripCue', undefined)
    },
  }
}
