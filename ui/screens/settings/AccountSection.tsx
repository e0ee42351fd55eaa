import { useObservableValue } from '../../kit/hooks/use-observable-value.ts'
import { Stack } from '../../kit/Layout.tsx'
import { Surface } from '../../kit/Surface.tsx'
import { Text } from '../../kit/Text.tsx'
import { usePlatform } from '../../parts/services/use-platform.tsx'
import { SyncLine } from './SyncLine.tsx'

export function AccountSection() {
  const session = useObservableValue(usePlatform().auth.session)
  if (session.state !== 'signedIn') return null
  return (
    <Surface as="section" title="Account">
      <Stack gap={4}>
        <p>
          <Text as="span" tone="quiet">
            {session.lapsed ? 'Last signed in as' : 'Signed in as'}
          </Text>{' '}
          {session.user.email}
        </p>
        <SyncLine />
      </Stack>
    </Surface>
  )
}
