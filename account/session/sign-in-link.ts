import { signInSecret } from '#core/contract/records/sign-in-records.ts'
import type { Log } from '../log.ts'

interface SignInLinkHandler {
  /** The operating system handed over an address. */
  arrived(address: string): void
  /** From now on tokens are delivered, first one that came before. */
  ready(deliver: (token: string) => Promise<void>): void
}

interface SignInLinkOptions {
  /** Brings the window forward. */
  show(): void
  readonly log: Log
}

/** Takes the links of sign-in e-mails, which may come before the application is ready for them. */
export function createSignInLinkHandler({ show, log }: SignInLinkOptions): SignInLinkHandler {
  let deliver: ((token: string) => Promise<void>) | undefined
  let kept: string | undefined

  const passOn = (token: string) => {
    if (!deliver) {
      kept = token
      return
    }
    show()
    deliver(token).catch((error: unknown) => {
      log(`sign-in link: ${error instanceof Error ? error.message : error}`)
    })
  }

  return {
    arrived(address) {
      const token = signInTokenFromLink(address)
      if (token) passOn(token)
      else log('an address that is not a sign-in link was dropped')
    },
    ready(next) {
      deliver = next
      const token = kept
      kept = undefined
      if (token) passOn(token)
    },
  }
}

/** The token of an address such as `ormelo://sign-in?token=…`. */
export function signInTokenFromLink(address: string): string | undefined {
  if (!URL.canParse(address)) return undefined
  const { protocol, host, searchParams } = new URL(address)
  const token = signInSecret.safeParse(searchParams.get('token'))
  return protocol === 'ormelo:' && host === 'sign-in' && token.success ? token.data : undefined
}
