import { observable, type ReadableValue } from '#core/base/observable-value.ts'
import type { EmailSignInStep, SessionState } from '#core/contract/records/session-state.ts'

/** The session as everyone sees it, with the e-mail sign-in that is under way. */
export interface PublishedSession {
  readonly value: ReadableValue<SessionState>
  /** Without the sign-in's step. */
  state(): SessionState
  step(): EmailSignInStep | undefined
  publish(change: { readonly state?: SessionState; readonly step?: EmailSignInStep | undefined }): void
}

export function createPublishedSession(): PublishedSession {
  let state: SessionState = { state: 'loading' }
  let step: EmailSignInStep | undefined
  const value = observable<SessionState>(state)
  return {
    value,
    state: () => state,
    step: () => step,
    publish(change) {
      if (change.state) state = change.state
      if ('step' in change) step = change.step
      value.set(step && canSignIn(state) ? { ...state, emailSignIn: step } : state)
    },
  }
}

/** Not while the application starts, nor while an account is open that reaches its server. */
export function canSignIn(
  state: SessionState,
): state is Exclude<SessionState, { readonly state: 'loading' }> {
  return state.state === 'signedIn' ? state.lapsed !== undefined : state.state !== 'loading'
}
