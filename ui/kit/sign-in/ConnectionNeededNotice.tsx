import { usePlatform } from '../hooks/use-platform.tsx'
import { Notice } from '../Notice.tsx'

export function ConnectionNeededNotice() {
  const { info } = usePlatform()
  return (
    <Notice tone="warning" title="Sign in needs a connection">
      Connect to the internet and try again. Once you are signed in, Ormelo works without one.
      {info.platform !== 'web' && ` Trying ${info.server}.`}
    </Notice>
  )
}
