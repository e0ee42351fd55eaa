import { release } from 'node:os'
import type { EntityId } from '#core/base/ids.ts'
import type { AppInfo, AppPlatform } from '#core/contract/bridge.ts'

export interface AppInfoFacts {
  readonly version: string
  readonly build: string
  readonly isPackaged: boolean
  readonly server: string
  readonly installId: EntityId
  readonly shellVersion: string
  readonly env: Readonly<Record<string, string | undefined>>
  readonly platform: NodeJS.Platform
  readonly arch: string
}

export const appName = 'Ormelo'

const platforms: Partial<Record<NodeJS.Platform, AppPlatform>> = { darwin: 'macos', win32: 'windows' }
const systems: Partial<Record<NodeJS.Platform, AppInfo['runtime']['os']>> = {
  darwin: 'macOS',
  win32: 'Windows',
}

export const appPlatformOf = (platform: NodeJS.Platform): AppPlatform => platforms[platform] ?? 'web'

export function createAppInfo({ env, platform, arch, shellVersion, ...facts }: AppInfoFacts): AppInfo {
  const look = env.ORMELO_FIRST_RUN_LOOK
  return {
    name: appName,
    ...facts,
    platform: appPlatformOf(platform),
    ...(look === 'stage' || look === 'classic' ? { firstRunLook: look } : {}),
    runtime: {
      shell: 'Chromium window',
      shellVersion,
      os: systems[platform] ?? 'Linux',
      osVersion: release(),
      arch,
    },
  }
}
