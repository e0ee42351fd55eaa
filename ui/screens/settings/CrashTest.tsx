import { useState } from 'react'
import { instantOf } from '#core/base/days.ts'
import { Button } from '../../kit/Button.tsx'
import { useClock } from '../../kit/hooks/use-clock.tsx'
import { useObservableValue } from '../../kit/hooks/use-observable-value.ts'
import { Row, Stack } from '../../kit/Layout.tsx'
import { Surface } from '../../kit/Surface.tsx'
import { Text } from '../../kit/Text.tsx'
import { usePlatform } from '../../parts/services/use-platform.tsx'

/** Shows the makers that a crash reaches them. */
export function CrashTest() {
  const clock = useClock()
  const session = useObservableValue(usePlatform().auth.session)
  const [pressedAt, setPressedAt] = useState<number>()
  if (session.state !== 'signedIn' || !session.user.founder) return null
  if (pressedAt !== undefined) throw new Error(`Test crash while drawing, ${instantOf(pressedAt)}`)
  return (
    <Surface as="section" title="Crash test">
      <Stack gap={4}>
        <Text tone="quiet">
          Only your account sees this. Each button crashes Ormelo on purpose; the crash should show in the
          console’s Failures with its stack read as CrashTest.
        </Text>
        <Row wrap align="Stretch">
          <Button data-track="crash-test-drawing" onClick={() => setPressedAt(clock.now())}>
            Crash while drawing
          </Button>
          <Button
            data-track="crash-test-click"
            onClick={() => {
              throw new Error(`Test crash in a click, ${instantOf(clock.now())}`)
            }}
          >
            Crash in a click
          </Button>
        </Row>
      </Stack>
    </Surface>
  )
}
