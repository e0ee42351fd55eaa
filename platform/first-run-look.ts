import { observable, type ReadableValue } from '#core/base/observable-value.ts'
import { orLog } from '#core/base/or-log.ts'
import { appSettings } from '#core/contract/settings/app-settings.ts'
import type { SettingsAccess } from '#core/contract/settings/setting.ts'

export type FirstRunLook = 'stage' | 'classic'

/** Which of its two looks the first run has on this computer. Once decided, it stays. */
export interface FirstRunLookService {
  readonly look: ReadableValue<FirstRunLook | undefined>
  decide(): Promise<FirstRunLook>
}

interface FirstRunLookOptions {
  readonly storage: SettingsAccess
  readonly installId: string
  readonly forced?: FirstRunLook | undefined
  /** The share of installations that see the stage. */
  readonly share?: number
}

export function createFirstRunLook({
  storage,
  installId,
  forced,
  share,
}: FirstRunLookOptions): FirstRunLookService {
  const look = observable(forced)
  let deciding: Promise<FirstRunLook> | undefined

  async function decide(): Promise<FirstRunLook> {
    const picked = pickFirstRunLook(installId, share)
    try {
      const stored = await storage.getSetting(appSettings.firstRunLook)
      if (stored) return stored
    } catch {
      // the same look comes out next time, when it may be read and kept
      return picked
    }
    void orLog(
      storage.setSetting(appSettings.firstRunLook, picked),
      '[ormelo:platform] keeping the first run look failed',
    )
    return picked
  }

  return {
    look,
    async decide() {
      if (forced) return forced
      deciding ??= decide()
      const decided = await deciding
      look.set(decided)
      return decided
    },
  }
}

export function pickFirstRunLook(installId: string, share = 1): FirstRunLook {
  return lookShareHash(installId) < share ? 'stage' : 'classic'
}

/** The same number from 0 up to 1 for the same text, evenly spread over different ones. */
export function lookShareHash(text: string): number {
  let hash = 0x811c9dc5
  for (let index = 0; index < text.length; index += 1) {
    hash = Math.imul(hash ^ text.charCodeAt(index), 0x01000193)
  }
  hash = Math.imul(hash ^ (hash >>> 15), 0x2c1b3c6d)
  hash = Math.imul(hash ^ (hash >>> 12), 0x297a2d39)
  return ((hash ^ (hash >>> 15)) >>> 0) / 2 ** 32
}
