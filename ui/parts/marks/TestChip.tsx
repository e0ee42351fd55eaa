import { Gauge } from 'lucide-react'
import { Chip } from '../../kit/Chip.tsx'

/** Marks a test, or what a ridden FTP test gave. */
export function TestChip({
  kind = 'ramp',
  result,
}: {
  readonly kind?: 'ramp' | 'heart'
  readonly result?: number | undefined
}) {
  return (
    <Chip>
      <Gauge size="1.125em" aria-hidden="true" />
      {kind === 'heart' ? 'Heart rate test' : 'FTP test'}
      {kind === 'ramp' && result !== undefined && ` · ${result} W`}
    </Chip>
  )
}
