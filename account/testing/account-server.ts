import { createHash, randomBytes, randomInt } from 'node:crypto'
import { instantOf } from '#core/base/days.ts'
import { newId } from '#core/base/ids.ts'
import type { AccountUser, AuthTokens } from '#core/contract/records/sign-in-records.ts'
import { Refusal, type RouteHandlers, startRouteServer } from './route-server.ts'

/** What a rider reads in a sign-in e-mail. */
export interface SignInMail {
  readonly email: string
  readonly code: string
  /** The token of the mail's link. */
  readonly token: string
}

export interface AccountServer {
  readonly baseUrl: string
  /** All that were sent, the newest last. */
  readonly mails: readonly SignInMail[]
  readonly refreshes: () => number
  userOf(token: string | undefined): AccountUser
  /** A session without any e-mail; the account is made when there is none. */
  signIn(email: string): { readonly user: AccountUser; readonly tokens: AuthTokens }
  /** Forgets every session. */
  revokeSessions(): void
  /** Forgets every account, as when its rider had it deleted. */
  deleteAccounts(): void
  close(): Promise<void>
}

export interface AccountServerOptions {
  readonly now?: () => number
  readonly accessLifeMs?: number
  readonly requestLifeMs?: number
  /** Further routes, which may ask `userOf` who calls. */
  readonly handlers?: (server: Pick<AccountServer, 'userOf'>) => RouteHandlers
}

interface SentRequest extends SignInMail {
  readonly requestId: string
  readonly challenge: string
  readonly expiresMs: number
}

/** A server on this computer that signs riders in as the real one does. Its e-mails stay here. */
export async function startAccountServer({
  now = Date.now,
  accessLifeMs = 600_000,
  requestLifeMs = 600_000,
  handlers,
}: AccountServerOptions = {}): Promise<AccountServer> {
  const requests: SentRequest[] = []
  const users = new Map<string, AccountUser>()
  const installs = new Map<string, string>()
  const sessions = new Map<string, AccountUser>()
  const accesses = new Map<string, { readonly user: AccountUser; readonly expiresMs: number }>()
  let refreshes = 0

  const startSession = (user: AccountUser): AuthTokens => {
    const refreshToken = randomBytes(32).toString('base64url')
    const accessToken = randomBytes(32).toString('base64url')
    const expiresMs = now() + accessLifeMs
    sessions.set(refreshToken, user)
    accesses.set(accessToken, { user, expiresMs })
    return { accessToken, refreshToken, accessExpiresAt: instantOf(expiresMs) }
  }

  const userOf = (token: string | undefined) => {
    const access = accesses.get(token ?? '')
    if (!access || access.expiresMs <= now()) throw new Refusal(401, 'unauthorized', 'Sign in again.')
    return access.user
  }

  const signIn: RouteHandlers = {
    'auth.email.start': ({ body: { email, challenge } }) => {
      const request = {
        email,
        challenge,
        requestId: newId('signInRequest'),
        code: String(randomInt(10 ** 8)).padStart(8, '0'),
        token: randomBytes(32).toString('base64url'),
        expiresMs: now() + requestLifeMs,
      }
      requests.push(request)
      return { requestId: request.requestId, expiresAt: instantOf(request.expiresMs) }
    },
    'auth.email.finish': ({ body }) => {
      const request = requests.find(({ token, requestId }) =>
        body.token ? token === body.token : requestId === body.requestId,
      )
      const challenge = createHash('sha256').update(body.verifier).digest('base64url')
      if (!request || request.challenge !== challenge || request.expiresMs <= now()) {
        throw new Refusal(400, 'sign_in_expired', 'That code has expired.')
      }
      if (!body.token && request.code !== body.code) {
        throw new Refusal(400, 'wrong_code', 'That code is wrong.')
      }
      const known = users.get(request.email)
      if (known && body.naming) throw new Refusal(409, 'email_taken', 'That email has an account.')
      const user = known ?? { id: newId('user'), email: request.email, createdAt: instantOf(now()) }
      users.set(user.email, user)
      if (!known && body.installId) installs.set(body.installId, user.id)
      const ownsInstall = installs.get(body.installId ?? '') === user.id
      return {
        user,
        tokens: startSession(user),
        ...(known ? {} : { created: true }),
        ...(ownsInstall ? { ownsInstall } : {}),
      }
    },
    'auth.refresh': ({ body: { refreshToken = '' } }) => {
      refreshes += 1
      const user = sessions.get(refreshToken)
      if (!user) throw new Refusal(401, 'unauthorized', 'Sign in again.')
      sessions.delete(refreshToken)
      return startSession(user)
    },
    'auth.logout': ({ token, body: { refreshToken = '' } }) => {
      userOf(token)
      sessions.delete(refreshToken)
      accesses.delete(token ?? '')
      return { ok: true }
    },
    'auth.me': ({ token }) => userOf(token),
  }

  const server = await startRouteServer({ ...signIn, ...handlers?.({ userOf }) })
  const revokeSessions = () => {
    sessions.clear()
    accesses.clear()
  }
  return {
    ...server,
    mails: requests,
    refreshes: () => refreshes,
    userOf,
    signIn(email) {
      const user = users.get(email) ?? { id: newId('user'), email, createdAt: instantOf(now()) }
      users.set(email, user)
      return { user, tokens: startSession(user) }
    },
    revokeSessions,
    deleteAccounts() {
      users.clear()
      revokeSessions()
    },
  }
}
