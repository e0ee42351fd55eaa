import type { PairedDevice } from '#core/devices/records.ts'
import { Button } from '../../kit/Button.tsx'
import { Notice } from '../../kit/Notice.tsx'
import { useOperations } from '../../kit/operations/use-operations.ts'
import { useRidingPlatform } from '../../parts/services/use-platform.tsx'
import { joinNames } from './ride-device-words.ts'

interface DisconnectedNoticeProps {
  readonly lost: readonly PairedDevice[]
  readonly onOpenDevices: () => void
}

/** Asks to reconnect devices that nothing else brings back; nothing while there are none. */
export function DisconnectedNotice({ lost, onOpenDevices }: DisconnectedNoticeProps) {
  const { devices } = useRidingPlatform()
  const operations = useOperations()
  if (lost.length === 0) return null
  const reconnect = ({ id, name }: PairedDevice) =>
    operations.run(
      {
        key: 'reconnect',
        operation: 'reconnectDevice',
        failure: `Couldn’t reconnect ${name}`,
        deviceId: id,
      },
      () => devices.reconnect(id),
    )
  return (
    <Notice
      tone="warning"
      title="Disconnected"
      action={
        <>
          <Button variant="ghost" onClick={onOpenDevices}>
            Devices
          </Button>
          <Button loading={operations.isPending('reconnect')} onClick={() => lost.forEach(reconnect)}>
            Reconnect
          </Button>
        </>
      }
    >
      {operations.errorOf('reconnect') ?? `${joinNames(lost)} stopped answering. Reconnect them to carry on.`}
    </Notice>
  )
}
