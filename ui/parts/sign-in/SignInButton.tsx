import { Button } from '../../kit/Button.tsx'
import { useObservableValue } from '../../kit/hooks/use-observable-value.ts'
import { usePlatform } from '../services/use-platform.tsx'
import { useSignInRequest } from './sign-in-request.ts'

/** For a rider whose data is on this computer alone. */
export function SignInButton() {
  const session = useObservableValue(usePlatform().auth.session)
  const request = useSignInRequest()
  if (session.state !== 'device') return null
  return <Button onClick={() => request.set(true)}>Sign in</Button>
}
