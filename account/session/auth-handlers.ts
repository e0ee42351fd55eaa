import { recordOf } from '#core/base/unknown-values.ts'
import type { AppCalls, SignInOptions } from '#core/contract/bridge.ts'
import type { Auth } from './account-client.ts'

type AuthChannel = Extract<keyof AppCalls, `auth:${string}`>
export type AuthHandlers = Readonly<Record<AuthChannel, (...args: readonly unknown[]) => unknown>>

/** Answers the page's calls about signing in: checks what it sends, and leaves the rest to the account client. */
export function authHandlers(auth: Auth): AuthHandlers {
  return {
    'auth:state': () => auth.session.get(),
    'auth:sendSignInEmail': async (email, options) =>
      auth.sendSignInEmail(checkedText(email, 'email', 254), checkedOptions(options)),
    'auth:confirmSignIn': async (code) => auth.confirmSignIn(checkedText(code, 'code', 40)),
    'auth:confirmSignInLink': async (token) => auth.confirmSignInLink(checkedText(token, 'link', 100)),
    'auth:signInToExisting': async (options) => auth.signInToExisting(checkedOptions(options)),
    'auth:cancelSignIn': () => auth.cancelSignIn(),
    'auth:nameAccount': async (email) => auth.nameAccount(checkedText(email, 'email', 254)),
    'auth:signOut': () => auth.signOut(),
  }
}

function checkedText(value: unknown, what: string, limit: number): string {
  if (typeof value !== 'string' || value.length > limit) throw new Error(`Invalid ${what}`)
  return value
}

function checkedOptions(value: unknown): SignInOptions | undefined {
  if (value === undefined) return undefined
  const fields = recordOf(value)
  const isKnown = fields && Object.keys(fields).every((key) => key === 'withDeviceRides')
  const withDeviceRides = fields?.withDeviceRides ?? true
  if (!isKnown || typeof withDeviceRides !== 'boolean') throw new Error('Invalid options')
  return { withDeviceRides }
}
