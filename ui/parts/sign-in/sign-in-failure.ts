import { errorMessageOf } from '#core/base/errors.ts'

/** Where a sign-in form shows a failure: an offline computer gets a notice of its own. */
type SignInPlace = 'connection' | 'code' | 'form'

export interface SignInProblem {
  readonly place: SignInPlace
  readonly message: string
}

export const offlineWords = 'Can’t reach the server.'
export const invalidEmailWords = 'Enter a valid email address.'

export function signInProblem(failure: unknown, place: Exclude<SignInPlace, 'connection'>): SignInProblem {
  const message = errorMessageOf(failure)
  return { place: message === offlineWords ? 'connection' : place, message }
}
