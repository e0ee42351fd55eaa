import type { ControllerButton, PairedDevice } from '#core/devices/records.ts'
import { Button } from '../../../kit/Button.tsx'
import { Row, Stack } from '../../../kit/Layout.tsx'
import { Notice } from '../../../kit/Notice.tsx'
import { useOperations } from '../../../kit/operations/use-operations.ts'
import { pressUnless } from '../../../kit/press-unless.ts'
import { useRidingPlatform } from '../../../parts/services/use-platform.tsx'
import { buttonLabel, buttonName } from '../ButtonGlyph.tsx'

interface PressButtonsProps {
  readonly device: PairedDevice
  readonly buttons: readonly ControllerButton[]
}

/** Presses the buttons of a simulated controller. */
export function PressButtons({ device: { id, name }, buttons }: PressButtonsProps) {
  const { devices } = useRidingPlatform()
  const { run, isPending, errorOf, dismiss } = useOperations<'click'>()
  const error = errorOf('click')
  const press = (button: ControllerButton) => {
    const failure = 'Couldn’t press the button'
    void run({ key: 'click', operation: 'simulateButton', failure, deviceId: id }, async () => {
      await devices.simulateButton(id, button, 'down')
      await devices.simulateButton(id, button, 'up')
    })
  }
  return (
    <Stack gap={3}>
      <Row wrap>
        {buttons.map((button) => (
          <PressButton
            key={button}
            label={`Press ${buttonName(button)} on ${name}`}
            busy={isPending('click')}
            onPress={() => press(button)}
          >
            {buttonLabel(button)}
          </PressButton>
        ))}
      </Row>
      {error && (
        <Notice tone="error" onDismiss={() => dismiss('click')}>
          {error}
        </Notice>
      )}
    </Stack>
  )
}

function PressButton(props: {
  readonly label: string
  readonly busy: boolean
  readonly onPress: () => void
  readonly children: string
}) {
  const { label, busy, onPress, children } = props
  return (
    <Button aria-label={label} {...pressUnless(busy, onPress)}>
      {children}
    </Button>
  )
}
