import { ChevronLeft } from 'lucide-react'
import { type FormEvent, useState } from 'react'
import type { SessionState } from '#core/contract/records/session-state.ts'
import { Button } from '../kit/Button.tsx'
import { FormAlert } from '../kit/form/FormAlert.tsx'
import { TextField } from '../kit/form/TextField.tsx'
import { useObservableValue } from '../kit/hooks/use-observable-value.ts'
import { ScreenTitle } from '../kit/ScreenTitle.tsx'
import { usePlatform } from '../parts/services/use-platform.tsx'
import { ConnectionNeededNotice } from '../parts/sign-in/ConnectionNeededNotice.tsx'
import { comesAlong } from '../parts/sign-in/comes-along.ts'
import { deviceWord } from '../parts/sign-in/device-word.ts'
import { SignInCodeForm } from '../parts/sign-in/SignInCodeForm.tsx'
import { invalidEmailWords, type SignInProblem, signInProblem } from '../parts/sign-in/sign-in-failure.ts'
import { useSignInRequest } from '../parts/sign-in/sign-in-request.ts'
import { LogoMark } from '../parts/theme/LogoMark.tsx'
import styles from './SignInScreen.module.css'

/** One form for old and new accounts: an e-mail that nobody has yet gets one. */
export function SignInScreen() {
  const { auth, info } = usePlatform()
  const session = useObservableValue(auth.session)
  const request = useSignInRequest()
  const host = deviceWord(info)
  const [email, setEmail] = useState(session.state === 'signedOut' ? (session.email ?? '') : '')
  const [problem, setProblem] = useState<SignInProblem>()
  const step = emailSignInOf(session)

  const confirm = async (code: string) => {
    try {
      await auth.confirmSignIn(code)
      // an e-mail that was to name the data on this computer has an account already: that is the one to sign in to
      if (isTaken(auth.session.get())) await auth.signInToExisting()
    } catch (failure) {
      // a sign-in that failed after its code was good begins anew, without the form that would tell why
      if (!emailSignInOf(auth.session.get())) setProblem(signInProblem(failure, 'form'))
      throw failure
    }
  }

  const leave = async () => {
    request.set(false)
    if (step) await auth.cancelSignIn()
  }

  return (
    <main className={styles.screen} aria-labelledby="sign-in-title">
      {session.state === 'device' && (
        <Button variant="ghost" className={styles.back} onClick={leave}>
          <ChevronLeft size={18} aria-hidden="true" />
          Back
        </Button>
      )}
      <div className={styles.column}>
        <LogoMark className={styles.logo} />
        <ScreenTitle id="sign-in-title">Sign in</ScreenTitle>
        {!info.hasServer ? (
          <ConnectionNeededNotice />
        ) : step?.step === 'sent' ? (
          <SignInCodeForm
            sent={step}
            host={host}
            submitLabel="Sign in"
            onConfirm={confirm}
            onResend={() => auth.sendSignInEmail(step.email)}
            onDifferentEmail={auth.cancelSignIn}
          />
        ) : (
          <EmailForm
            email={email}
            onEmail={setEmail}
            problem={problem}
            onProblem={setProblem}
            linkError={step?.linkError}
          />
        )}
        {session.state === 'device' && info.hasServer && (
          <p className={styles.comesAlong}>If you already have an account, {comesAlong(host)}</p>
        )}
      </div>
    </main>
  )
}

function emailSignInOf(session: SessionState) {
  return session.state === 'loading' ? undefined : session.emailSignIn
}

function isTaken(session: SessionState): boolean {
  const step = emailSignInOf(session)
  return step?.step === 'sent' && step.taken === true
}

function EmailForm(props: {
  readonly email: string
  readonly onEmail: (email: string) => void
  readonly problem: SignInProblem | undefined
  readonly onProblem: (problem: SignInProblem | undefined) => void
  readonly linkError: string | undefined
}) {
  const { auth } = usePlatform()
  const { problem, onProblem } = props
  const [busy, setBusy] = useState(false)
  const invalid = problem?.message === invalidEmailWords

  const send = async (event: FormEvent) => {
    event.preventDefault()
    if (busy || props.email.trim() === '') return
    onProblem(undefined)
    setBusy(true)
    try {
      await auth.sendSignInEmail(props.email)
    } catch (failure) {
      console.warn('[ormelo:ui] sending the sign-in email failed', failure)
      onProblem(signInProblem(failure, 'form'))
    }
    setBusy(false)
  }

  const general = problem?.place === 'form' && !invalid ? problem.message : props.linkError
  return (
    <form noValidate className={styles.form} onSubmit={send}>
      {problem?.place === 'connection' && <ConnectionNeededNotice />}
      {general && <FormAlert>{general}</FormAlert>}
      <TextField
        label="Email"
        type="email"
        name="email"
        autoComplete="username"
        placeholder="you@example.com"
        autoFocus
        value={props.email}
        onChange={props.onEmail}
        disabled={busy}
        invalid={invalid}
        hint={invalid ? problem.message : undefined}
      />
      <Button
        type="submit"
        variant="primary"
        size="large"
        loading={busy}
        disabled={props.email.trim() === ''}
      >
        {busy ? 'Sending…' : 'Email me a link'}
      </Button>
    </form>
  )
}
