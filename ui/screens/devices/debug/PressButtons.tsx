import type { ControllerButton, PairedDevice } from '#core/devices/records.ts'
import { Button } from '../../../kit/Button.tsx'
import { Row, Stack } from '../../../kit/Layout.tsx'
import { Notice } from '../../../kit/Notice.tsx'
import { useOperations } from '../../../kit/operations/use-operations.ts'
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
          <Button
            key={button}
            aria-label={`Press ${buttonName(button)} on ${name}`}
            disabled={isPending('click')}
            onClick={() => press(button)}
          >
            {buttonLabel(button)}
          </Button>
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
