import { existsSync } from 'node:fs'
import { join } from 'node:path'

interface BrowserSearch {
  readonly platform: NodeJS.Platform
  readonly env: Readonly<Record<string, string | undefined>>
  /** Whether a program lies at this path. */
  readonly exists?: (path: string) => boolean
}

/** The program of an installed Chromium-based browser: the one named by `ORMELO_BROWSER`, else the first found. */
export function findBrowser({ platform, env, exists = existsSync }: BrowserSearch): string | undefined {
  if (env.ORMELO_BROWSER) return exists(env.ORMELO_BROWSER) ? env.ORMELO_BROWSER : undefined
  return usualPlaces(platform, env).find(exists)
}

function usualPlaces(platform: NodeJS.Platform, env: BrowserSearch['env']): readonly string[] {
  if (platform === 'darwin') {
    const folders = ['/Applications', ...(env.HOME ? [join(env.HOME, 'Applications')] : [])]
    return macBrowsers.flatMap((name) =>
      folders.map((folder) => `${folder}/${name}.app/Contents/MacOS/${name}`),
    )
  }
  if (platform === 'win32') {
    const folders = [env.LOCALAPPDATA, env.PROGRAMFILES, env['PROGRAMFILES(X86)']].filter(
      (folder) => !!folder,
    )
    return windowsBrowsers.flatMap((path) => folders.map((folder) => `${folder}\\${path}`))
  }
  const folders = (env.PATH || '/usr/local/bin:/usr/bin:/bin:/snap/bin')
    .split(':')
    .filter((folder) => folder !== '')
  return linuxBrowsers.flatMap((name) => folders.map((folder) => `${folder}/${name}`))
}

const macBrowsers = ['Google Chrome', 'Chromium', 'Microsoft Edge', 'Brave Browser']

const windowsBrowsers = [
  'Google\\Chrome\\Application\\chrome.exe',
  'Chromium\\Application\\chrome.exe',
  'Microsoft\\Edge\\Application\\msedge.exe',
  'BraveSoftware\\Brave-Browser\\Application\\brave.exe',
]

/** Chromium comes last: on Ubuntu it is a snap, which may not open the application's folder. */
const linuxBrowsers = [
  'google-chrome-stable',
  'google-chrome',
  'microsoft-edge-stable',
  'microsoft-edge',
  'brave-browser',
  'chromium',
  'chromium-browser',
]
