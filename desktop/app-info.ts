import { release } from 'node:os'
import type { EntityId } from '#core/base/ids.ts'
import type { AppInfo, AppPlatform } from '#core/contract/bridge.ts'
import { describeClient } from '#core/contract/client/client-description.ts'
import type { ClientInfo } from '#core/contract/records/activity-records.ts'

/** What this build and this computer are. */
export interface AppFacts {
  readonly version: string
  readonly build: string
  readonly isPackaged: boolean
  readonly platform: NodeJS.Platform
  readonly env: Readonly<Record<string, string | undefined>>
}

interface ServerFacts {
  readonly server: string
  readonly hasServer: boolean
  readonly installId: EntityId
  /** The browser that draws the window, with its version. */
  readonly shell: string
}

export const appName = 'Ormelo'

const platforms: Partial<Record<NodeJS.Platform, AppPlatform>> = { darwin: 'macos', win32: 'windows' }
const systems: Partial<Record<NodeJS.Platform, AppInfo['runtime']['os']>> = {
  darwin: 'macOS',
  win32: 'Windows',
}

export function createAppInfo(
  { version, build, isPackaged, platform, env }: AppFacts,
  { server, hasServer, installId, shell }: ServerFacts,
): AppInfo {
  const look = env.ORMELO_FIRST_RUN_LOOK
  // the environment's word goes before the build's, which stands in the place of these names
  const website = env.ORMELO_WEBSITE || process.env.ORMELO_BUILT_WEBSITE
  const archiveEmail = env.ORMELO_ARCHIVE_EMAIL || process.env.ORMELO_BUILT_ARCHIVE_EMAIL
  const [name = '', shellVersion = ''] = shell.split('/')
  return {
    name: appName,
    version,
    build,
    platform: platforms[platform] ?? 'web',
    isPackaged,
    server,
    hasServer,
    installId,
    ...(website ? { website } : {}),
    ...(archiveEmail ? { archiveEmail } : {}),
    ...(look === 'stage' || look === 'classic' ? { firstRunLook: look } : {}),
    runtime: {
      shell: name,
      shellVersion,
      os: systems[platform] ?? 'Linux',
      osVersion: release(),
      arch: process.arch,
    },
  }
}

/** How the main process describes itself in its own reports. */
export function describeMainClient(info: AppInfo, userAgent: string): ClientInfo {
  const { locale, timeZone } = Intl.DateTimeFormat().resolvedOptions()
  return describeClient(info, { userAgent, locale, timeZone })
}
