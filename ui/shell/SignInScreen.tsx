import { ChevronLeft } from 'lucide-react'
import { useState } from 'react'
import { orLog } from '#core/base/or-log.ts'
import type { SessionState } from '#core/contract/records/session-state.ts'
import { Button } from '../kit/Button.tsx'
import { useObservableValue } from '../kit/hooks/use-observable-value.ts'
import { ScreenTitle } from '../kit/ScreenTitle.tsx'
import { usePlatform } from '../parts/services/use-platform.tsx'
import { ConnectionNeededNotice } from '../parts/sign-in/ConnectionNeededNotice.tsx'
import { comesAlong } from '../parts/sign-in/comes-along.ts'
import { deviceWord } from '../parts/sign-in/device-word.ts'
import { SignInCodeForm } from '../parts/sign-in/SignInCodeForm.tsx'
import { type SignInProblem, signInProblem } from '../parts/sign-in/sign-in-failure.ts'
import { useSignInRequest } from '../parts/sign-in/sign-in-request.ts'
import { LogoMark } from '../parts/theme/LogoMark.tsx'
import { EmailForm } from './EmailForm.tsx'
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
    if (step) await orLog(auth.cancelSignIn(), '[ormelo:ui] leaving the sign-in failed')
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
            submitLabel="Email me a link"
          />
        )}
        {session.state === 'device' && info.hasServer && (
          <p className={styles.comesAlong}>If you already have an account, {comesAlong(host)}</p>
        )}
      </div>
    </main>
  )
}

export function emailSignInOf(session: SessionState) {
  return session.state === 'loading' ? undefined : session.emailSignIn
}

function isTaken(session: SessionState): boolean {
  const step = emailSignInOf(session)
  return step?.step === 'sent' && step.taken === true
}
