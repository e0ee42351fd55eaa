import { clipText } from '../../base/clip-text.ts'
import type { AppInfo } from '../bridge.ts'
import type { ClientInfo } from '../records/activity-records.ts'
import type { ClientHints } from './client-hints.ts'
import { describeUserAgent } from './user-agent.ts'

interface PageFacts {
  readonly userAgent: string
  readonly touchPoints?: number
  readonly hints?: ClientHints
  readonly screen?: { readonly width: number; readonly height: number; readonly scale: number }
  readonly window?: { readonly width: number; readonly height: number }
  readonly locale?: string
  readonly timeZone?: string
}

/** Describes this application for its makers: what the main process knows counts before the browser's word. */
export function describeClient({ version, build, platform, runtime }: AppInfo, page: PageFacts): ClientInfo {
  const told = { ...describeUserAgent(page.userAgent, page.touchPoints), ...page.hints }
  return {
    app: platform,
    appVersion: text(version) ?? 'unknown',
    shell: 'desktop',
    shellVersion: text(runtime.shellVersion),
    os: text(runtime.os) ?? text(told.os),
    osVersion: text(runtime.osVersion) ?? text(told.osVersion),
    browser: text(told.browser),
    browserVersion: text(told.browserVersion),
    model: text(told.model, 60),
    arch: text(runtime.arch, 20) ?? text(told.arch, 20),
    screen: page.screen ?? null,
    window: page.window ?? null,
    locale: text(page.locale),
    timeZone: text(page.timeZone, 60),
    canRide: true,
    build: text(build),
  }
}

function text(value: string | null | undefined, limit = 40): string | null {
  return clipText(value ?? '', limit) || null
}
