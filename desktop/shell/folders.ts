import { homedir } from 'node:os'
import { join } from 'node:path'

export interface PlatformFolders {
  /** Where applications keep their data. */
  readonly appData: string
  /** Where the platform expects logs, if it has such a place. */
  readonly logs?: string
  readonly documents: string
  readonly downloads: string
}

export function platformFolders(
  platform: NodeJS.Platform = process.platform,
  env: Readonly<Record<string, string | undefined>> = process.env,
  home = homedir(),
): PlatformFolders {
  const own = { documents: join(home, 'Documents'), downloads: join(home, 'Downloads') }
  if (platform === 'darwin') {
    return { ...own, appData: join(home, 'Library/Application Support'), logs: join(home, 'Library/Logs') }
  }
  if (platform === 'win32') return { ...own, appData: env.APPDATA || join(home, 'AppData/Roaming') }
  return { ...own, appData: env.XDG_CONFIG_HOME || join(home, '.config') }
}
