import { onTestFinished } from 'vitest'
import { type Browser, type BrowserOptions, startBrowser } from '#desktop/shell/browser.ts'
import { findBrowser } from '#desktop/shell/find-browser.ts'

export const ownBrowser = findBrowser(process) ?? ''

/** The browser as the application starts it, without the application. */
export async function openBrowser(profile: string, options: Partial<BrowserOptions> = {}): Promise<Browser> {
  const browser = await startBrowser({
    program: ownBrowser,
    profile,
    title: 'Ormelo',
    backgroundColor: '#000',
    headless: true,
    onError: console.error,
    ...options,
  })
  onTestFinished(browser.close)
  return browser
}
