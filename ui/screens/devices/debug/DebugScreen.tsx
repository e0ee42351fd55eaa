import { devicesByRole } from '#core/devices/device-roles.ts'
import { useObservableValue } from '../../../kit/hooks/use-observable-value.ts'
import { Screen } from '../../../kit/Screen.tsx'
import { Surface } from '../../../kit/Surface.tsx'
import { useDevicesOpen } from '../../../parts/services/use-devices.ts'
import { useRidingPlatform } from '../../../parts/services/use-platform.tsx'
import { SyncLine } from '../../settings/index.ts'
import { ByteLog } from './ByteLog.tsx'
import { DropoutSimulator } from './DropoutSimulator.tsx'
import { PressButtons } from './PressButtons.tsx'

/** What the devices and Ormelo sent each other, and ways to try what a ride does when they act up. */
export function DebugScreen() {
  // a device that isn't connected has nothing to say
  useDevicesOpen()
  const { devices } = useRidingPlatform()
  const paired = useObservableValue(devices.paired)
  const isSimulated = useObservableValue(devices.simulated)
  const controller = devicesByRole(paired).get('controller')
  return (
    <Screen titleId="debug-title" title="Debug">
      <Surface as="section" title="Sync">
        <SyncLine />
      </Surface>
      <Surface as="section" title="Byte log">
        <ByteLog paired={paired} />
      </Surface>
      {isSimulated && controller?.capabilities.controller && (
        <Surface as="section" title="Press a Click button">
          <PressButtons device={controller} buttons={controller.capabilities.controller.buttons} />
        </Surface>
      )}
      {isSimulated && (
        <Surface as="section" title="Simulate a dropout">
          <DropoutSimulator paired={paired} />
        </Surface>
      )}
    </Screen>
  )
}
