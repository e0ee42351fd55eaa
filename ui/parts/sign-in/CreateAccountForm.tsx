import { type FormEvent, useState } from 'react'
import { errorMessageOf } from '#core/base/errors.ts'
import type { SessionState } from '#core/contract/records/session-state.ts'
import { Button } from '../../kit/Button.tsx'
import { FormAlert } from '../../kit/form/FormAlert.tsx'
import { useClock } from '../../kit/hooks/use-clock.tsx'
import { useObservableValue } from '../../kit/hooks/use-observable-value.ts'
import { Row, Stack } from '../../kit/Layout.tsx'
import { Text } from '../../kit/Text.tsx'
import { useActionRecorder } from '../../kit/usage/use-recorders.ts'
import { usePlatform } from '../services/use-platform.tsx'
import { deviceWord } from './device-word.ts'
import { EmailField } from './EmailField.tsx'
import styles from './SignIn.module.css'
import { SignInCodeForm } from './SignInCodeForm.tsx'
import { SignInToExisting } from './SignInToExisting.tsx'
import { offlineWords } from './sign-in-failure.ts'

interface CreateAccountFormProps {
  /** The rider goes on without an account. */
  readonly onLater: () => void
}

/** Makes an account of what is on this computer alone, by an e-mail and the code sent to it. */
export function CreateAccountForm({ onLater }: CreateAccountFormProps) {
  const { auth, info } = usePlatform()
  const session = useObservableValue(auth.session)
  const clock = useClock()
  const record = useActionRecorder()
  const [email, setEmail] = useState('')
  const [phase, setPhase] = useState<'asking' | 'saving' | 'offline'>('asking')
  const [error, setError] = useState<string>()
  const [leaveError, setLeaveError] = useState<string>()
  const host = deviceWord(info)
  const sent = namingStepOf(session)

  const goOn = (name: 'account.not-now' | 'account.offline') => {
    record(name)
    onLater()
  }
  const notNow = () => goOn('account.not-now')
  const leave = async () => {
    try {
      await auth.cancelSignIn()
    } catch (failure) {
      console.warn('[ormelo:ui] leaving the sign-in failed', failure)
      // told once: who asks again goes on all the same
      if (!leaveError) return setLeaveError(errorMessageOf(failure))
    }
    notNow()
  }

  if (sent?.taken) return <SignInToExisting email={sent.email} />
  if (sent) {
    return (
      <SignInCodeForm
        sent={sent}
        host={host}
        submitLabel="Continue"
        onConfirm={async (code) => {
          await auth.confirmSignIn(code)
          if (namingStepOf(auth.session.get())?.taken) return
          const openedAt = session.state === 'device' ? Date.parse(session.device.createdAt) : undefined
          record('account.named', {
            arm: 'A',
            ...(openedAt ? { minutesSinceOpen: Math.round((clock.now() - openedAt) / 60_000) } : {}),
          })
        }}
        onResend={async () => {
          if ((await auth.nameAccount(sent.email)) === 'offline') throw new Error(offlineWords)
        }}
        onDifferentEmail={auth.cancelSignIn}
        extraAction={
          <>
            <Button variant="ghost" onClick={leave}>
              Not now
            </Button>
            {leaveError && <FormAlert>{leaveError}</FormAlert>}
          </>
        }
      />
    )
  }
  if (phase === 'offline') {
    return (
      <Stack gap={4} align="Start">
        <p role="status">No connection, so your email isn’t saved yet. You can add it later.</p>
        <Button variant="primary" size="large" onClick={() => goOn('account.offline')}>
          Continue
        </Button>
      </Stack>
    )
  }

  const isBlank = email.trim() === ''
  const isSaving = phase === 'saving'
  const save = async (event: FormEvent) => {
    event.preventDefault()
    if (isSaving || isBlank) return
    setError(undefined)
    setPhase('saving')
    try {
      const answer = await auth.nameAccount(email)
      setPhase(answer === 'offline' ? 'offline' : 'asking')
    } catch (failure) {
      setError(errorMessageOf(failure))
      setPhase('asking')
    }
  }
  return (
    <form noValidate className={styles.form} onSubmit={save}>
      <Text size="lead" tone="soft">
        Your ride and plan are only on this {host}. Create an account to keep them safe if anything happens to
        it, and to have them on your other computers.
      </Text>
      <EmailField value={email} onChange={setEmail} disabled={isSaving} problem={error} />
      <Row gap={3} wrap>
        <Button type="submit" variant="primary" size="large" loading={isSaving} disabled={isBlank}>
          Save
        </Button>
        <Button variant="ghost" size="large" disabled={isSaving} onClick={notNow}>
          Not now
        </Button>
      </Row>
    </form>
  )
}

/** The sign-in that is to give this computer's data a name. */
function namingStepOf(session: SessionState) {
  const step = session.state === 'loading' ? undefined : session.emailSignIn
  return step?.step === 'sent' && step.naming ? step : undefined
}
