import { Info } from 'lucide-react'
import type { PairedDevice } from '#core/devices/records.ts'
import { IconButton, type IconButtonProps } from '../../kit/IconButton.tsx'

export interface AboutDeviceButtonProps extends Pick<IconButtonProps, 'variant' | 'className'> {
  readonly device: PairedDevice
  readonly onPress: (device: PairedDevice) => void
}

/** Leads to all that is known of a device. */
export function AboutDeviceButton({ device, onPress, ...look }: AboutDeviceButtonProps) {
  return (
    <IconButton
      {...look}
      label={`About ${device.name}`}
      size="lg"
      data-track="about-device"
      data-track-id={device.id}
      onClick={() => onPress(device)}
    >
      <Info aria-hidden="true" />
    </IconButton>
  )
}
