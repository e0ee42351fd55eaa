import type { Instant } from '#core/base/days.ts'
import { isInstant, parsedJson, recordOf } from '#core/base/unknown-values.ts'
import { email as emailKind } from '#core/contract/records/fields.ts'
import { signInSecret } from '#core/contract/records/sign-in-records.ts'
import type { SecretsFile } from './secrets-file.ts'

/** A sign-in whose e-mail is on its way. */
export interface PendingSignIn {
  readonly verifier: string
  readonly email: string
  /** It gives the device account its name. */
  readonly naming: boolean
  readonly withDeviceRides?: false
  /** One for each e-mail that was sent, the newest last. */
  readonly requests: readonly SentRequest[]
}

interface SentRequest {
  readonly requestId: string
  readonly expiresAt: Instant
}

export interface PendingSignInStore {
  load(): Promise<PendingSignIn | undefined>
  save(pending: PendingSignIn): Promise<void>
  clear(): Promise<void>
}

const key = 'auth.pendingSignIn'

export function createPendingSignInStore(secrets: SecretsFile): PendingSignInStore {
  return {
    load: async () => parsePendingSignIn(await secrets.get(key)),
    save: (pending) => secrets.set(key, JSON.stringify(pending)),
    clear: () => secrets.delete(key),
  }
}

function parsePendingSignIn(text: string | undefined): PendingSignIn | undefined {
  const stored = recordOf(parsedJson(text))
  const verifier = signInSecret.safeParse(stored?.verifier)
  const email = emailKind.safeParse(stored?.email)
  const requests = (Array.isArray(stored?.requests) ? stored.requests : []).flatMap(sentRequestOf)
  if (!verifier.success || !email.success || requests.length === 0) return undefined
  return {
    verifier: verifier.data,
    email: email.data,
    naming: stored?.naming === true,
    ...(stored?.withDeviceRides === false ? { withDeviceRides: false } : {}),
    requests,
  }
}

/**
 * The requests whose codes and links may still work. Of the newest only the server can tell: a clock that is ahead
 * takes every one for expired.
 */
export function openRequests({ requests }: PendingSignIn, nowMs: number): readonly SentRequest[] {
  return requests.filter((request, index) => index === requests.length - 1 || !hasExpired(request, nowMs))
}

export function hasExpired({ expiresAt }: SentRequest, nowMs: number): boolean {
  return Date.parse(expiresAt) <= nowMs
}

function sentRequestOf(value: unknown): SentRequest[] {
  const { requestId, expiresAt } = recordOf(value) ?? {}
  return typeof requestId === 'string' && isInstant(expiresAt) ? [{ requestId, expiresAt }] : []
}
