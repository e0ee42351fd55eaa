import { useState } from 'react'
import { Button } from '../../kit/Button.tsx'
import { FormAlert } from '../../kit/form/FormAlert.tsx'
import { Row, Stack } from '../../kit/Layout.tsx'
import { Text } from '../../kit/Text.tsx'
import { usePlatform } from '../services/use-platform.tsx'
import { ConnectionNeededNotice } from './ConnectionNeededNotice.tsx'
import { comesAlong } from './comes-along.ts'
import { deviceWord } from './device-word.ts'
import { type SignInProblem, signInProblem } from './sign-in-failure.ts'

/** For an e-mail that has an account: what becomes of the data here is said before it happens. */
export function SignInToExisting({ email }: { readonly email: string }) {
  const { auth, info } = usePlatform()
  const [busy, setBusy] = useState(false)
  const [problem, setProblem] = useState<SignInProblem>()
  const signIn = async () => {
    setBusy(true)
    setProblem(undefined)
    try {
      await auth.signInToExisting()
    } catch (failure) {
      console.warn('[ormelo:ui] signing in to the existing account failed', failure)
      setProblem(signInProblem(failure, 'form'))
      setBusy(false)
    }
  }
  const changeEmail = async () => {
    setProblem(undefined)
    try {
      await auth.cancelSignIn()
    } catch (failure) {
      console.warn('[ormelo:ui] leaving the sign-in failed', failure)
      setProblem(signInProblem(failure, 'form'))
    }
  }
  return (
    <Stack gap={4} role="group" aria-label={`Signing in to ${email}`}>
      <Text size="lead" tone="soft">
        {email} has an account already: {comesAlong(deviceWord(info))}
      </Text>
      {problem?.place === 'connection' && <ConnectionNeededNotice />}
      {problem?.place === 'form' && <FormAlert>{problem.message}</FormAlert>}
      <Row gap={3} wrap>
        <Button variant="primary" size="large" autoFocus loading={busy} onClick={signIn}>
          {busy ? 'Signing in…' : problem ? 'Try again' : 'Sign in'}
        </Button>
        {!busy && (
          <Button variant="ghost" size="large" onClick={changeEmail}>
            Use a different email
          </Button>
        )}
      </Row>
    </Stack>
  )
}
