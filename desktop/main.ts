import { readFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { startBrowser } from './shell/browser.ts'
import { findBrowser } from './shell/find-browser.ts'
import { openPageWindow } from './shell/page-window.ts'

const program = findBrowser({ platform: process.platform, env: process.env })!
const browser = startBrowser({
  program,
  profile: join(process.env.ORMELO_USER_DATA_DIR ?? join(tmpdir(), 'ormelo'), 'browser'),
  title: 'Ormelo',
  backgroundColor: '#090b1c',
  headless: !!process.env.ORMELO_HEADLESS,
  debuggingPort: process.env.ORMELO_DEBUGGING_PORT ? Number(process.env.ORMELO_DEBUGGING_PORT) : undefined,
  onError: console.error,
})
const window = await openPageWindow(browser, {
  folder: join(import.meta.dirname, 'page'),
  pageScript: await readFile(join(import.meta.dirname, 'page-script.js'), 'utf8'),
  answer: async (r) => {
    console.log(r)
    return { name: 'Ormelo' }
  },
  receive: (m) => console.log(m),
  openExternal: (a) => console.log('open', a),
  onError: console.error,
})
await browser.exited
