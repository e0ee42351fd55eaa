import { Notice } from '../../kit/Notice.tsx'
import { usePlatform } from '../services/use-platform.tsx'

export function ConnectionNeededNotice() {
  const { info } = usePlatform()
  return (
    <Notice tone="warning" title="Sign in needs a connection">
      Connect to the internet and try again. Once you are signed in, Ormelo works without one.
      {info.platform !== 'web' && ` Trying ${info.server}.`}
    </Notice>
  )
}
