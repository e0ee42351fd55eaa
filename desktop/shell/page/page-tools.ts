import { drawDockIcon } from './dock-icon.ts'
import { pickFile } from './file-picker.ts'
import type { PagePort } from './page-port.ts'
import { createRideStrip, type RideStripTools } from './ride-strip.ts'

/** What only a page can do, for the main process to call. */
export interface PageTools extends RideStripTools {
  pickFile: typeof pickFile
  drawDockIcon: typeof drawDockIcon
}

export function createPageTools(port: PagePort): PageTools {
  return { pickFile, drawDockIcon, ...createRideStrip(port) }
}
