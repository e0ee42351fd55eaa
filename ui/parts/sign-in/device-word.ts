import type { AppInfo } from '#core/contract/bridge.ts'

const words: Readonly<Record<AppInfo['platform'], string>> = { macos: 'Mac', windows: 'PC', web: 'computer' }

/** The word for the computer that Ormelo runs on. */
export function deviceWord(info: Pick<AppInfo, 'platform'>): string {
  return words[info.platform]
}
