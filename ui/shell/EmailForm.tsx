import { type FormEvent, useState } from 'react'
import { Button } from '../kit/Button.tsx'
import { FormAlert } from '../kit/form/FormAlert.tsx'
import { usePlatform } from '../parts/services/use-platform.tsx'
import { ConnectionNeededNotice } from '../parts/sign-in/ConnectionNeededNotice.tsx'
import { EmailField } from '../parts/sign-in/EmailField.tsx'
import { invalidEmailWords, type SignInProblem, signInProblem } from '../parts/sign-in/sign-in-failure.ts'
import styles from './SignInScreen.module.css'

interface EmailFormProps {
  readonly email: string
  readonly onEmail: (email: string) => void
  readonly problem: SignInProblem | undefined
  readonly onProblem: (problem: SignInProblem | undefined) => void
  /** Why a link that the rider followed did not sign them in. */
  readonly linkError: string | undefined
  readonly submitLabel: string
}

/** Asks for the e-mail that the code is sent to. */
export function EmailForm(props: EmailFormProps) {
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
      <EmailField
        value={props.email}
        onChange={props.onEmail}
        disabled={busy}
        problem={invalid ? problem.message : undefined}
      />
      <Button
        type="submit"
        variant="primary"
        size="large"
        loading={busy}
        disabled={props.email.trim() === ''}
      >
        {busy ? 'Sending…' : props.submitLabel}
      </Button>
    </form>
  )
}
