import type { Instant } from '#core/base/days.ts'
import { isInstant, parsedJson, recordOf } from '#core/base/unknown-values.ts'
import { readAs } from '#core/contract/records/fields.ts'
import type { LapseReason } from '#core/contract/records/session-state.ts'
import { AccountUser } from '#core/contract/records/sign-in-records.ts'
import type { SecretsFile } from './secrets-file.ts'

/** The rider's sign-in as this computer keeps it. A lapsed one keeps no token. */
export type StoredSession = { readonly user: AccountUser; readonly lastUsedAt: Instant } & (
  | { readonly refreshToken?: string; readonly lapsed?: undefined }
  | { readonly lapsed: LapseReason; readonly lapsedAt?: Instant }
)

export interface SessionStore {
  /** Nothing when there is none that can be read. */
  load(): Promise<StoredSession | undefined>
  save(session: StoredSession): Promise<void>
  clear(): Promise<void>
  /** The e-mail of the last account, signed out or not. */
  lastEmail(): Promise<string | undefined>
}

const sessionKey = 'auth.session'
const lastEmailKey = 'auth.lastEmail'

export function createSessionStore(secrets: SecretsFile): SessionStore {
  const read = (key: string) => secrets.get(key).catch(() => undefined)
  return {
    load: async () => parseSession(await read(sessionKey)),
    // in one step, so that a sign-out that follows clears what it stores
    save: (session) =>
      secrets.setAll({ [lastEmailKey]: session.user.email, [sessionKey]: JSON.stringify(session) }),
    clear: () => secrets.delete(sessionKey),
    lastEmail: () => read(lastEmailKey),
  }
}

function parseSession(text: string | undefined): StoredSession | undefined {
  const stored = recordOf(parsedJson(text))
  const user = readAs(AccountUser, stored?.user)
  if (!stored || !user || !isInstant(stored.lastUsedAt)) return undefined
  const { lastUsedAt, refreshToken, lapsed, lapsedAt } = stored
  const session = { user, lastUsedAt }
  if (lapsed === 'expired' || lapsed === 'revoked') {
    return { ...session, lapsed, ...(isInstant(lapsedAt) ? { lapsedAt } : {}) }
  }
  return typeof refreshToken === 'string' ? { ...session, refreshToken } : undefined
}
