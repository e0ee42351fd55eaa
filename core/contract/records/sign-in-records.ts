import * as z from 'zod/mini'
import {
  email,
  entityId,
  flag,
  type Infer,
  instant,
  list,
  matching,
  nullable,
  oneOf,
  optional,
  record,
  text,
  trimmedText,
  where,
} from './fields.ts'

/** 32 random bytes as base64url: the challenge, the verifier and the token of a mailed link. */
export const signInSecret = matching(/^[\w-]{43}$/, 'Not a sign-in secret')

/** Eight digits, however the rider groups them. */
export const signInCode = z.pipe(
  z.pipe(
    text(40),
    z.transform((typed: string) => typed.replace(/[\s-]+/g, '')),
  ),
  matching(/^\d{8}$/, 'Enter the 8-digit code.'),
)

/** Where a sign-up came from. */
export const Attribution = record({
  utmSource: optional(trimmedText(100)),
  utmMedium: optional(trimmedText(100)),
  utmCampaign: optional(trimmedText(100)),
  utmTerm: optional(trimmedText(100)),
  utmContent: optional(trimmedText(160)),
  referrer: optional(trimmedText(500)),
  landing: optional(trimmedText(300)),
})
export type Attribution = Infer<typeof Attribution>

const deviceName = trimmedText(80, 1)

export const Registration = record({
  email,
  password: text(200, 10, { short: 'At least 10 characters', long: 'At most 200 characters' }),
  deviceName,
  attribution: optional(Attribution),
  canRide: optional(flag),
  installId: optional(entityId),
})
export type Registration = Infer<typeof Registration>

export const PasswordSignIn = record({
  email,
  password: text(200, 1),
  deviceName,
  installId: optional(entityId),
})
export type PasswordSignIn = Infer<typeof PasswordSignIn>

export const EmailSignInStart = record({
  email,
  challenge: signInSecret,
  origin: oneOf(['app', 'web']),
  devApp: optional(flag),
})
export type EmailSignInStart = Infer<typeof EmailSignInStart>

export const EmailSignInFinish = where(
  record({
    verifier: signInSecret,
    token: optional(signInSecret),
    requestId: optional(entityId),
    code: optional(signInCode),
    deviceName,
    naming: optional(flag),
    attribution: optional(Attribution),
    canRide: optional(flag),
    installId: optional(entityId),
  }),
  ({ token, requestId, code }) =>
    token === undefined
      ? requestId !== undefined && code !== undefined
      : requestId === undefined && code === undefined,
  'Send the link’s token, or the request and its code.',
)
export type EmailSignInFinish = Infer<typeof EmailSignInFinish>

/** The body of a renewal and of a sign-out. */
export const RefreshTokenBody = record({ refreshToken: optional(text(400, 20)) })
export type RefreshTokenBody = Infer<typeof RefreshTokenBody>

export const SignInRequest = record({ requestId: entityId, expiresAt: instant })
export type SignInRequest = Infer<typeof SignInRequest>

export const AccountUser = record({ id: entityId, email, createdAt: instant, founder: optional(flag) })
export type AccountUser = Infer<typeof AccountUser>

export const AuthTokens = record({
  accessToken: text(),
  refreshToken: optional(text()),
  accessExpiresAt: instant,
})
export type AuthTokens = Infer<typeof AuthTokens>

export const AuthSession = record({
  user: AccountUser,
  tokens: AuthTokens,
  ownsInstall: optional(flag),
  created: optional(flag),
})
export type AuthSession = Infer<typeof AuthSession>

/** An AI assistant that the rider connected to the account. */
export const Assistant = record({
  id: entityId,
  name: text(),
  connectedAt: instant,
  lastUsedAt: instant,
  /** May change the calendar, not only read it. */
  canChangeCalendar: flag,
  website: nullable(text()),
})
export type Assistant = Infer<typeof Assistant>

/** `address` is what the rider gives an assistant to connect it. */
export const AssistantList = record({ address: text(), assistants: list(Assistant) })
export type AssistantList = Infer<typeof AssistantList>

export const ErrorBody = record({ error: record({ code: text(), message: text() }) })
export type ErrorBody = Infer<typeof ErrorBody>

export const OkBody = record({ ok: z.literal(true) })
export type OkBody = Infer<typeof OkBody>
