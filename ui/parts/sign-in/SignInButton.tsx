import { Button } from '../../kit/Button.tsx'
import { useObservableValue } from '../../kit/hooks/use-observable-value.ts'
import { usePlatform } from '../services/use-platform.tsx'
import { useSignInRequest } from './sign-in-request.ts'

/** For a rider whose data is on this computer alone, where there can be an account. */
export function SignInButton() {
  const { auth, info } = usePlatform()
  const session = useObservableValue(auth.session)
  const request = useSignInRequest()
  if (session.state !== 'device' || !info.hasServer) return null
  return <Button onClick={() => request.set(true)}>Sign in</Button>
}
