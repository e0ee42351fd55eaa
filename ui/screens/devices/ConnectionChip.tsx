import type { DeviceConnection } from '#core/devices/records.ts'
import { StatusChip } from '../../kit/StatusChip.tsx'
import { connectionTones, connectionWords } from './device-words.ts'

export function ConnectionChip({ connection }: { readonly connection: DeviceConnection }) {
  return (
    <StatusChip tone={connectionTones[connection]} glyph="dot" bare>
      {connectionWords[connection]}
    </StatusChip>
  )
}
