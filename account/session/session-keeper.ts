import { instantOf } from '#core/base/days.ts'
import { type ApiClient, ApiError } from '#core/contract/client/api-client.ts'
import type { LapseReason } from '#core/contract/records/session-state.ts'
import type { AuthSession, AuthTokens } from '#core/contract/records/sign-in-records.ts'
import type { SessionStore, StoredSession } from './session-store.ts'

/** The stored session with its access token, which lives in memory only. */
export interface SessionKeeper {
  get(): StoredSession | undefined
  load(): Promise<StoredSession | undefined>
  save(session: StoredSession): Promise<void>
  start(answer: AuthSession): Promise<void>
  lapse(reason: LapseReason, at: string): Promise<void>
  end(): Promise<void>
  /** A token that is good for a while yet, renewed when need be. */
  getAccessToken(): Promise<string | undefined>
  refresh(): Promise<string | undefined>
}

interface SessionKeeperOptions {
  readonly tokens: SessionStore
  readonly anonymous: Pick<ApiClient, 'auth.refresh'>
  /** The server does not know the session any more. */
  onRevoked(): Promise<void>
  now(): number
}

const leastTokenLifeMs = 30_000

export function createSessionKeeper({
  tokens,
  anonymous,
  onRevoked,
  now,
}: SessionKeeperOptions): SessionKeeper {
  let session: StoredSession | undefined
  let access: { readonly token: string; readonly expiresMs: number } | undefined
  let refreshing: Promise<string | undefined> | undefined

  const save = (next: StoredSession) => {
    session = next
    return tokens.save(next)
  }
  const cache = ({ accessToken, accessExpiresAt }: AuthTokens) => {
    const expiresMs = Date.parse(accessExpiresAt)
    // to a clock that is ahead each new token has expired: then the server alone knows when it does
    const isClockAhead = expiresMs - now() <= leastTokenLifeMs
    access = { token: accessToken, expiresMs: isClockAhead ? Number.POSITIVE_INFINITY : expiresMs }
  }

  async function renew(): Promise<string | undefined> {
    if (!session || session.lapsed) return undefined
    const { refreshToken } = session
    // by the time of the answer the rider may have signed out, or in again
    const current = () =>
      session && !session.lapsed && session.refreshToken === refreshToken ? session : undefined
    let answer: AuthTokens
    try {
      answer = await anonymous['auth.refresh']({ body: refreshToken ? { refreshToken } : {} })
    } catch (error) {
      if (!(error instanceof ApiError && error.status === 401)) throw error
      if (current()) await onRevoked()
      return undefined
    }
    const renewed = current()
    if (!renewed) return undefined
    cache(answer)
    await save({ ...renewed, ...(answer.refreshToken ? { refreshToken: answer.refreshToken } : {}) })
    return answer.accessToken
  }

  const refresh = () => {
    refreshing ??= renew().finally(() => {
      refreshing = undefined
    })
    return refreshing
  }

  return {
    get: () => session,
    async load() {
      session = await tokens.load()
      return session
    },
    save,
    async start({ user, tokens: answer }) {
      const before = session
      cache(answer)
      try {
        const { refreshToken } = answer
        await save({ user, lastUsedAt: instantOf(now()), ...(refreshToken ? { refreshToken } : {}) })
      } catch (error) {
        session = before
        access = undefined
        throw error
      }
    },
    async lapse(lapsed, lapsedAt) {
      access = undefined
      if (session) await save({ user: session.user, lastUsedAt: session.lastUsedAt, lapsed, lapsedAt })
    },
    async end() {
      const ended = session
      session = undefined
      access = undefined
      try {
        await tokens.clear()
      } catch (error) {
        // what is still stored would be back at the next start
        session = ended
        throw error
      }
    },
    getAccessToken: async () =>
      access && access.expiresMs - now() > leastTokenLifeMs ? access.token : refresh(),
    refresh,
  }
}
