import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { chromium, type Page } from 'playwright-core'
import { createServer } from 'vite'
import { present } from '#core/base/present.ts'
import { findBrowser } from '#desktop/shell/find-browser.ts'
import { longestWaitMs, projectRoot } from './harness.ts'

export interface DevPage {
  readonly page: Page
  /** Opens a page of the development build by its file name. */
  open(file: string): Promise<void>
  close(): Promise<void>
}

/** A real browser on the page alone, without the application behind it. */
export async function openDevPage(): Promise<DevPage> {
  const scratch = await mkdtemp(join(tmpdir(), 'ormelo-page-'))
  const server = await createServer({
    configFile: join(projectRoot, 'scripts/page.config.mjs'),
    cacheDir: scratch,
    logLevel: 'error',
    server: { port: 0 },
  })
  await server.listen()
  const browser = await chromium.launch({
    ...present({ executablePath: findBrowser(process) }),
    args: process.getuid?.() === 0 ? ['--no-sandbox'] : [],
  })
  const page = await browser.newPage({ viewport: { width: 1280, height: 800 } })
  page.setDefaultTimeout(longestWaitMs)
  return {
    page,
    async open(file) {
      await page.goto(new URL(file, server.resolvedUrls!.local[0]).href)
    },
    async close() {
      await browser.close()
      await server.close()
      await rm(scratch, { recursive: true, force: true })
    },
  }
}
