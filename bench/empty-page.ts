import { startBrowser } from '#desktop/shell/browser.ts'
import { findBrowser } from '#desktop/shell/find-browser.ts'

// The least that a start can be: a Node process that opens the same browser on an empty page.

const browser = await startBrowser({
  program: findBrowser(process) ?? '',
  profile: process.env.ORMELO_USER_DATA_DIR ?? '',
  title: 'Empty',
  backgroundColor: '#090b1c',
  headless: true,
  debuggingPort: 0,
  onError: console.error,
})
process.once('SIGTERM', () => browser.close())
