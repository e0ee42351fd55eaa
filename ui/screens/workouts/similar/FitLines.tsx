import type { ReactNode } from 'react'
import { Stack } from '../../../kit/Layout.tsx'

/** How a ride fits its day. What a later line comes to, after its last semicolon, stands out. */
export function FitLines({
  lines,
  action,
}: {
  readonly lines: readonly string[]
  readonly action?: ReactNode
}) {
  return (
    <Stack gap={1}>
      {lines.map((line, index) => {
        const end = index === 0 ? line.length : line.lastIndexOf('; ') + 1
        return (
          <p key={line}>
            {line.slice(0, end)}
            {end < line.length && <strong>{line.slice(end)}</strong>}
            {action && index === lines.length - 1 && <> {action}</>}
          </p>
        )
      })}
    </Stack>
  )
}
