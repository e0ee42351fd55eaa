import * as z from 'zod/mini'
import { email, type Infer, optional, record, trimmedText } from './fields.ts'
import { Attribution } from './sign-in-records.ts'

/** An e-mail address that waits for an invitation. */
export const WaitlistSignup = record({
  email,
  ridesOn: filledText(120),
  source: filledText(64),
  attribution: optional(Attribution),
})
export type WaitlistSignup = Infer<typeof WaitlistSignup>

/** A text of blanks reads as no text. */
/* @__NO_SIDE_EFFECTS__ */
function filledText(max: number) {
  return optional(
    z.pipe(
      trimmedText(max),
      z.transform((value: string) => value || undefined),
    ),
  )
}
